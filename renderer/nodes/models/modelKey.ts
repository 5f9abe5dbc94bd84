export { isSameModel, type ModelKey, type ModelRef, modelKey, nodeModelRef, parseModelKey } from '#shared'
