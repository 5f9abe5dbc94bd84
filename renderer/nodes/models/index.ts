export * from './modelKey'
export * from './picturesFor'
export * from './runners'
export * from './useOffer'
