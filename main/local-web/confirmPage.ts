/*
 * Builds the pages of a sign-in in the browser: the form, the greeting after it and the notice
 * that the link has ended. Each picks its wording by language and hands a title and body to
 * `layout`. The form posts to an address that again carries the code, language and sign-up flag,
 * so it needs no hidden fields. Checking the code and storing the account are left to the caller.
 */
import { formatDeviceCode } from '#shared'
import type { LocalAccount } from './accounts'
import { type Html, html, type Language, wording } from './html'
import { layout } from './layout'

export interface ConfirmForm {
	language: Language
	code: string
	isSignUp: boolean
	/** What the fields hold at first. */
	account?: Partial<LocalAccount>
	/** The user has sent the form with a field that is empty or invalid. */
	invalid?: boolean
}

/**
 * The language is a separate parameter because the switch link needs the opposite of the form's
 * own. The code isn't URL-encoded here, so it has to consist of plain characters such as hex
 * digits.
 */
const urlOf = ({ code, isSignUp }: ConfirmForm, language: Language) =>
	`/auth/desktop?code=${code}&lang=${language}${isSignUp ? '&signup' : ''}`

export function confirmPage(form: ConfirmForm): Html {
	// `isSignUp` changes only the title and the address. Without `invalid`, `html` leaves out the
	// error line.
	const { language, code, isSignUp, account, invalid } = form
	const say = wording(language)
	return layout({
		language,
		title: isSignUp ? say('创建账号', 'Create your account') : say('登录 Vellora', 'Sign in to Vellora'),
		otherLanguageUrl: urlOf(form, language === 'en' ? 'zh' : 'en'),
		body: html`<p class="note">${say('账号只保存在这台电脑上，不会上传。', 'Your account stays on this computer. Nothing is uploaded.')}</p>
<div class="card">
<div class="code-line"><span>${say('核对代码', 'Compare the code')}</span><span class="code">${formatDeviceCode(code)}</span></div>
<p class="note">${say('Vellora 窗口中显示的代码应与此相同；不同请关闭本页。', 'Vellora shows the same code. If it differs, close this page.')}</p>
</div>
<form method="post" action="${urlOf(form, language)}">
<label>${say('名字', 'Name')}<input name="name" value="${account?.name ?? ''}" maxlength="80" required autofocus autocomplete="name"></label>
<label>${say('邮箱', 'E-mail')}<input name="email" type="email" value="${account?.email ?? ''}" maxlength="254" required autocomplete="email"></label>
${invalid && html`<p class="error" role="alert">${say('请填写名字和有效的邮箱。', 'Enter your name and a valid e-mail address.')}</p>`}
<button>${say('确认登录', 'Confirm sign-in')}</button>
</form>`,
	})
}

/**
 * The name is the user's own text. `layout` escapes the title, so `Anna <b>` appears literally.
 */
export function confirmedPage(language: Language, name: string): Html {
	const say = wording(language)
	return layout({
		language,
		title: say(`你好，${name}`, `Hello, ${name}`),
		body: html`<p>${say('登录已确认。请关闭本页，回到 Vellora 继续。', 'You are signed in. Close this page and go back to Vellora.')}</p>`,
	})
}

export function endedPage(language: Language): Html {
	const say = wording(language)
	return layout({
		language,
		title: say('此登录已结束', 'This sign-in has ended'),
		body: html`<p>${say('链接已使用、已取消或已过期。需要登录时，请回到 Vellora 重新开始。', 'This link was used, cancelled or has expired. To sign in, start again in Vellora.')}</p>`,
	})
}
