export { mainQueryClient } from '../../core/answers'
