/** The Chinese names of the services, by a word of the service's name in the list. */
const CHINESE_NAMES: Readonly<Record<string, string>> = {
	alibaba: '阿里云 百炼 通义千问',
	baichuan: '百川智能',
	bailing: '蚂蚁 百灵',
	baidu: '百度智能云 千帆 文心一言',
	doubao: '豆包 火山引擎 字节跳动',
	deepseek: '深度求索',
	hunyuan: '混元 元宝',
	'infini-ai': '无问芯穹',
	kimi: '月之暗面',
	lanyun: '蓝耘',
	longcat: '美团 龙猫',
	modelscope: '魔搭社区',
	moonshot: '月之暗面',
	ppio: '派欧云',
	qiniu: '七牛云',
	sensenova: '商汤 日日新',
	siliconflow: '硅基流动',
	stepfun: '阶跃星辰',
	tencent: '腾讯云',
	tianyi: '天翼云 息壤',
	volcengine: '火山引擎 方舟',
	xiaomi: '小米',
	yi: '零一万物',
	zhipu: '智谱',
	'z.ai': '智谱',
}

/** All Chinese names of a service, as one text to search in. */
export function chineseNamesOf(name: string): string {
	const words = name.toLowerCase().split(/[\s()]+/)
	return words.flatMap((word) => (Object.hasOwn(CHINESE_NAMES, word) ? [CHINESE_NAMES[word]] : [])).join(' ')
}
