export { picturesFor } from '#vendors'
export * from './modelKey'
export * from './runners'
export * from './useOffer'
