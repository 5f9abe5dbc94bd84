export * from './modelCatalog'
export * from './modelKey'
export * from './runners'
export { IMAGE_TO_3D_MODELS, TEXT_TO_3D_MODELS } from './threeDModels'
