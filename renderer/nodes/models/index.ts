export { picturesFor } from '#vendors'
export * from '../../core/runners'
export * from './modelKey'
export * from './useOffer'
