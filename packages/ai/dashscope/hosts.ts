/** Texts have another address than pictures and films. Providers store one of the two, which gives the other one. */
export const textHost = (host: string): string => host.replace(/\/api\/v1(?=\/?$)/, '/compatible-mode/v1')
export const mediaHost = (host: string): string => host.replace(/\/compatible-mode\/v1(?=\/?$)/, '/api/v1')
