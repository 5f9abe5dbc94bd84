export * from './modelKey'
export * from './referenceCaps'
export * from './runners'
export * from './siteOffers'
