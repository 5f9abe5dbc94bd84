/** The text for so many models. */
export const modelsKey = (count: number) => (count === 1 ? 'provider.models.one' : 'provider.models')
