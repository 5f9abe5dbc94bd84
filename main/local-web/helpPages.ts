/*
 * Builds the guide, changelog and download pages in Chinese or English. The two guides are
 * constants, made once with their key tables when the module loads, while the other pages are put
 * together on each call. The functions build both wordings, let `say` pick one and pass it to
 * `layout`, along with the address of the same page in the other language.
 */
import { VENDOR_RECORDS } from '#vendors'
import { appDir } from '../core/appDir'
import { appVersion } from '../core/appVersion'
import { readPackage } from '../core/readPackage'
import changelog from './changelog.json'
import { type Html, html, type Language, wording } from './html'
import { layout } from './layout'

/** Where people get the keys of the vendors that the app speaks to. */
const keyTable = (language: Language): Html => {
	// A vendor without a `keyPage` returns an empty array, which `flatMap` turns into no row at
	// all.
	const rows = Object.values(VENDOR_RECORDS).flatMap(({ name, chineseName, keyPage }) => {
		const shown = wording(language)(chineseName ?? name, name)
		return keyPage
			? html`<tr><td>${shown}</td><td><a href="${keyPage}" rel="noreferrer">${new URL(keyPage).host}</a></td></tr>`
			: []
	})
	return html`<table>${rows}</table>`
}

/**
 * This runs while the module loads, so `keyTable` has to be declared above it.
 */
const chineseGuide = html`
<p>Vellora 用你自己的服务商密钥生成内容，费用由服务商直接向你收取。</p>
<h2 id="guide-models">添加服务商密钥</h2>
<ol>
<li>在服务商网站登录，新建一个 API Key 并复制。多数服务商要求先充值。</li>
<li>在 Vellora 中打开“设置”，选择“AI 服务商”。</li>
<li>找到该服务商，展开后把密钥粘贴到“API Key”，它会自动保存并测试。</li>
<li>在画布上添加一个图片或文本节点，写下提示词并运行。</li>
</ol>
${keyTable('zh')}
<h2>密钥保存在哪里</h2>
<p>密钥只保存在这台电脑上，有系统钥匙串时会加密。它只会发送给对应的服务商。</p>
<h2>连接失败</h2>
<ul>
<li>在“AI 服务商”中展开该服务商：密钥被拒绝的原因就在那里。</li>
<li>确认密钥完整，前后没有空格，也没有在服务商网站被删除。</li>
<li>在服务商控制台查看余额和用量上限。</li>
<li>使用代理或自建服务时，检查“API 地址”。</li>
</ul>`

/**
 * Keep the id `guide-models` the same in both guides, so that a link to that section works in
 * either language.
 */
const englishGuide = html`
<p>Vellora creates media with your own provider keys. The provider bills you directly.</p>
<h2 id="guide-models">Add a provider key</h2>
<ol>
<li>Sign in on the provider's site, create an API key and copy it. Most providers ask for credit first.</li>
<li>In Vellora, open Settings and choose “AI providers”.</li>
<li>Open the provider, paste the key under “API Key”. It is saved and tried by itself.</li>
<li>Add an image or text node to the canvas, write a prompt and run it.</li>
</ol>
${keyTable('en')}
<h2>Where your key is kept</h2>
<p>On this computer only, encrypted when the system has a keychain. It is sent to its own provider and nobody else.</p>
<h2>When the connection fails</h2>
<ul>
<li>Open the provider in Settings: if it refuses the key, the reason stands there.</li>
<li>Check that the key is complete, has no blanks around it and still exists on the provider's site.</li>
<li>Look at your credit and limits in the provider's console.</li>
<li>With a proxy or a server of your own, check “API Base”.</li>
</ul>`

export function guidePage(language: Language): Html {
	const say = wording(language)
	// The guide has a path for each language, whereas the changelog and download pages switch by
	// `lang`. The Chinese page gets the English address and the other way round.
	return layout({
		language,
		wide: true,
		title: say('使用指南', 'Guide'),
		otherLanguageUrl: say('/en/docs/', '/docs/'),
		body: say(chineseGuide, englishGuide),
	})
}

export function changelogPage(language: Language): Html {
	const say = wording(language)
	// The entries appear in the order of the JSON file, because `html` joins the array as it
	// stands.
	return layout({
		language,
		wide: true,
		title: say('更新日志', 'Changelog'),
		otherLanguageUrl: say('/changelog?lang=en', '/changelog?lang=zh'),
		body: html`${changelog.map(({ version, zh, en }) => html`<h2>${version}</h2><p>${say(zh, en)}</p>`)}`,
	})
}

/** How a newer version comes to this computer. */
function updateSteps(language: Language): Html {
	const say = wording(language)
	// The result selects one of three texts: the app's own update check if there is a `feed`,
	// installation by hand if there is none, and the source folder if no package is found.
	const installed = readPackage(appDir)
	if (installed?.feed) {
		return say(
			html`要换成新版本，请在 Vellora 的“设置”中打开“关于”，点击“检查更新”。`,
			html`To get a newer one, open “About” in Vellora's settings and press “Check for updates”.`,
		)
	}
	// This has to follow the check for `feed`. Placed first, it would also catch packages that can
	// update from within the app.
	if (installed) {
		return say(
			html`要换成新版本，请像安装此版本时一样手动安装。`,
			html`To get a newer one, install it by hand, as you did with this one.`,
		)
	}
	return say(
		html`它直接从源代码文件夹运行。要换成新版本，请更新该文件夹，然后在其中运行 <code>npm start</code>。`,
		html`It runs straight from its source folder. To get a newer one, update that folder and run <code>npm start</code> in it.`,
	)
}

export function downloadPage(language: Language): Html {
	const say = wording(language)
	// The steps are `Html`, so their `code` element survives being inserted into the paragraph
	// below.
	const steps = updateSteps(language)
	return layout({
		language,
		wide: true,
		title: say('下载', 'Download'),
		otherLanguageUrl: say('/download?lang=en', '/download?lang=zh'),
		body: say(
			html`<p>这台电脑上的版本：<strong>${appVersion}</strong>。</p><p>${steps}画布和设置会保留。</p>`,
			html`<p>This computer has version <strong>${appVersion}</strong>.</p><p>${steps} Your canvases and settings stay.</p>`,
		),
	})
}
