/*
 * Wraps a title and body in a complete HTML document with styles, logo and an optional language
 * link. `STYLE` and `LOGO` are made as `Html` by hand, so `html` inserts them unchanged; as plain
 * strings, they would be escaped and shown as text. Styles, logo and icon are part of the
 * document, which leaves the font as the only thing that the layout itself loads by a separate
 * request. Most colours are pairs for `light-dark()`, which follows the system's setting because
 * `color-scheme` allows both.
 */
import { Html, html, type Language } from './html'

/**
 * The style sheet below refers to this path, so the server of these pages has to answer it with
 * the font. If it doesn't, the browser uses the next available font in the list.
 */
export const FONT_PATH = '/inter.woff2'

/** The app's own colours and measures, so that the browser page reads as one more screen of it. */
const STYLE = new Html(`<style>
@font-face { font-family: "Inter Variable"; src: url(${FONT_PATH}) format("woff2"); font-weight: 100 900; }
:root {
	color-scheme: light dark;
	--background: light-dark(oklch(0.976 0.002 286), oklch(0.227 0.007 286));
	--foreground: light-dark(oklch(0.215 0.008 286), oklch(0.945 0.004 286));
	--card: light-dark(oklch(1 0 0), oklch(0.262 0.008 286));
	--muted: light-dark(oklch(0.5 0.012 286), oklch(0.72 0.012 286));
	--border: light-dark(oklch(0.21 0.01 286 / 0.1), oklch(1 0 0 / 0.085));
	--input: light-dark(oklch(0.21 0.01 286 / 0.16), oklch(1 0 0 / 0.15));
	--primary: light-dark(oklch(0.544 0.276 290.8), oklch(0.65 0.2 290.8));
	--on-primary: light-dark(oklch(0.99 0.005 291), oklch(0.122 0.064 285.7));
	--ink: light-dark(oklch(0.48 0.25 290.8), oklch(0.78 0.14 290.8));
	--error: light-dark(oklch(0.5 0.19 27), oklch(0.76 0.14 25));
}
* { box-sizing: border-box; }
body {
	margin: 0; min-height: 100vh; background: var(--background); color: var(--foreground);
	font: 14px/1.6 "Inter Variable", "PingFang SC", "Hiragino Sans GB", "Microsoft YaHei", "Noto Sans CJK SC", system-ui, sans-serif;
	font-feature-settings: "cv11", "ss03"; -webkit-font-smoothing: antialiased;
}
main { width: min(100% - 40px, 396px); margin: 0 auto; padding: max(48px, 16vh) 0 48px; }
main.wide { width: min(100% - 40px, 660px); padding-top: 56px; }
h1 { margin: 24px 0 6px; font-size: 26px; line-height: 34px; font-weight: 650; letter-spacing: -0.01em; }
h2 { margin: 36px 0 8px; font-size: 17px; line-height: 24px; font-weight: 650; scroll-margin-top: 24px; }
p { margin: 0 0 12px; }
.note { color: var(--muted); }
.card { margin: 20px 0; padding: 16px 18px; border: 1px solid var(--border); border-radius: 12px; background: var(--card); }
.card p { margin: 4px 0 0; }
.code-line { display: flex; justify-content: space-between; align-items: baseline; font-weight: 550; }
.code { font: 650 18px/24px ui-monospace, "SF Mono", "Cascadia Mono", "DejaVu Sans Mono", monospace; letter-spacing: 0.08em; }
label { display: grid; gap: 5px; margin: 0 0 14px; font-weight: 550; }
input {
	height: 36px; padding: 0 11px; border: 1px solid var(--input); border-radius: 8px;
	background: var(--card); color: inherit; font: inherit; font-weight: 400;
}
button {
	width: 100%; height: 38px; margin-top: 6px; border: 0; border-radius: 8px; background: var(--primary);
	color: var(--on-primary); font: inherit; font-weight: 550; cursor: pointer; transition: filter 120ms ease-out;
}
button:hover { filter: brightness(1.07); }
a { color: var(--ink); text-underline-offset: 3px; }
:focus-visible { outline: 2px solid var(--primary); outline-offset: 1px; }
li { margin: 4px 0; }
ol, ul { padding-left: 22px; }
table { width: 100%; border-collapse: collapse; margin: 12px 0; }
td { padding: 8px 12px 8px 0; border-top: 1px solid var(--border); vertical-align: top; }
code { padding: 1px 5px; border-radius: 4px; background: var(--border); font: 13px ui-monospace, "SF Mono", "DejaVu Sans Mono", monospace; }
.error { color: var(--error); }
.languages { margin-top: 28px; font-size: 12px; }
</style>`)

/**
 * Serves both as the picture above the heading and as the icon in the browser tab. For the icon it
 * has to be URL-encoded, because the `#` of a colour such as `#8550ff` would otherwise cut the
 * data address short. The icon is also a document of its own, so it needs the `xmlns` attribute.
 * The gradient's id `g` must stay unique on the page, since `fill` refers to it.
 */
const LOGO = new Html(
	'<svg xmlns="http://www.w3.org/2000/svg" width="52" height="52" viewBox="0 0 44 44" role="img" aria-label="Vellora"><defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="#8550ff"/><stop offset="1" stop-color="#16c5df"/></linearGradient></defs><rect width="44" height="44" rx="11" fill="url(#g)"/><path d="M14.2 13.5h4.4l3.5 12.2 3.5-12.2h4.2l-5.4 17h-4.8z" fill="#fff"/></svg>',
)

export interface Page {
	language: Language
	/**
	 * Plain text, used for both the tab and the heading. Markup in it is escaped and not applied.
	 */
	title: string
	/** Text pages are wider than forms. */
	wide?: boolean
	/** The same page in the other language. */
	otherLanguageUrl?: string
	body: Html
}

/**
 * A page without `otherLanguageUrl`, such as the one from `confirmedPage`, gets no language link.
 * The link is labelled in the language it leads to, so a Chinese page shows `English`.
 */
export const layout = ({ language, title, wide, otherLanguageUrl, body }: Page): Html => html`<!doctype html>
<html lang="${language === 'en' ? 'en' : 'zh-CN'}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} · Vellora</title>
<link rel="icon" href="data:image/svg+xml,${encodeURIComponent(LOGO.text)}">
${STYLE}
</head>
<body>
<main${wide ? html` class="wide"` : ''}>
${LOGO}
<h1>${title}</h1>
${body}
${
	otherLanguageUrl &&
	html`<p class="languages"><a href="${otherLanguageUrl}">${language === 'en' ? '中文' : 'English'}</a></p>`
}
</main>
</body>
</html>
`
