export { CanvasStudio } from './workspace/CanvasStudio'
