/** Texts lie beside pictures and films; a provider names either address. */
export const textHost = (host: string): string => host.replace(/\/api\/v1(?=\/?$)/, '/compatible-mode/v1')
export const mediaHost = (host: string): string => host.replace(/\/compatible-mode\/v1(?=\/?$)/, '/api/v1')
