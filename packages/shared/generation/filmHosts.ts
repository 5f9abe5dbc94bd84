/** Where the vendors are found whom a provider of one's own speaks to for films alone. */
export const FILM_HOSTS = {
	dashscope: 'https://dashscope.aliyuncs.com/api/v1',
	vidu: 'https://api.vidu.cn',
	zhipu: 'https://open.bigmodel.cn/api/paas/v4',
} as const
