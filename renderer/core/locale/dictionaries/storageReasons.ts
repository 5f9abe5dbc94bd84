import type { StorageReasonName } from '#shared'

/** The Chinese texts of these reasons. The English ones are in `#shared`. */
export const storageReasonTexts: Record<StorageReasonName, string> = {
	noStorage: '尚未配置云存储，请先在设置中添加',
	storageGone: '找不到该云存储配置，它可能已被删除',
	noStorageSecret: '云存储「{name}」还没有填写密钥',
	storageSecretLocked: '云存储「{name}」的密钥保存在系统钥匙串中，而钥匙串无法打开。请解锁钥匙串后重试，或重新填写密钥',
	bucketGone: '云存储服务中没有这个存储桶，请在 设置 → 云存储 中更正名称或地域',
	noBucket: '云存储「{name}」还没有填写存储桶',
	storageInvalid: '云存储「{name}」的配置无效',
	noRegion: '未填写地域',
	storageKeyRefused: '存储服务不接受该 AccessKey 或其密钥，请在 设置 → 云存储 中更正',
	storageNotAllowed: '该 AccessKey 没有此存储桶的相应权限，请在云存储服务中授权，或在 设置 → 云存储 中更换密钥',
	publicEndpointRefused:
		'阿里云 OSS 不允许通过公网域名访问该存储桶。请为存储桶绑定自定义域名，并在 设置 → 云存储 中将其填入 Endpoint，同时填写地域',
	clockWrong: '本机时间不准确，云存储服务因此拒绝了请求，请校准系统日期和时间',
	storageSilent: '云存储服务在 {seconds} 秒内没有响应',
	uploadStalled: '上传停滞，已中断',
	uploadFileChanged: '文件在上传过程中有改动，请等它保存完成后重新上传',
	nameTaken: '该名称已被占用，没有替换任何文件。请重命名后上传，或再次上传并选择替换',
	badObjectKey: '文件路径无效',
	badFolderName: '文件夹名称无效：不能为空、超过 100 个字符或包含斜杠',
	uploadPathRelative: '无法读取文件的完整路径',
	uploadIsLink: '不能上传符号链接',
	uploadNoFile: '不是普通文件',
	uploadTooLarge: '文件超过 5 GB 上限',
	objectNotLoaded: '云存储没有提供「{name}」（HTTP {status}）',
}
