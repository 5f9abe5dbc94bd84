/** The label of the button that joins a composite's films, in Chinese and English. Skills for agents name it too. */
export const FILM_BUTTON = ['连成影片', 'Concatenate into Film'] as const
