export { DeviceCodeCard } from './DeviceCodeCard'
export { useAuth } from './useAuth'
