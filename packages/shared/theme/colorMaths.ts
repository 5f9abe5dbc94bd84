/**
 * Turns CSS colour texts into red, green and blue bytes and measures the contrast between two of
 * them. `contrastRatio` parses both texts, undoes the sRGB encoding of the channels to get two
 * luminances, and compares these; `contrastGrade` rates the ratio. A text that can't be read gives
 * `null` instead of an exception, and `contrastRatio` passes that on.
 */
export interface Rgb {
	r: number
	g: number
	b: number
}

const NAMED_COLORS: Record<string, string> = { transparent: '#000000', white: '#ffffff', black: '#000000' }

/** Reads hex colours, rgb() and oklch(). Transparency is ignored. */
export function parseCssColor(text: string): Rgb | null {
	const trimmed = text.trim().toLowerCase()
	// `hasOwn` keeps a word such as `constructor` from finding a member that objects inherit.
	const color = Object.hasOwn(NAMED_COLORS, trimmed) ? NAMED_COLORS[trimmed]! : trimmed
	if (/^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/.test(color)) return parseHex(color.slice(1))

	// Without a match, `name` and `list` stay undefined and the result is `null`. Nested brackets
	// such as `calc()` don't match either.
	const [, name, list] = /^([a-z]+)\(([^)]*)\)$/.exec(color) ?? []
	const parts = list?.split(/[\s,/]+/).filter(Boolean) ?? []
	if (name === 'rgb' || name === 'rgba') return parseRgb(parts)
	if (name === 'oklch') return parseOklch(parts)
	return null
}

function parseHex(digits: string): Rgb {
	// Doubles each digit of a short colour: `abc` becomes `aabbcc`. Digits after the sixth are
	// alpha and aren't read.
	const six = digits.length < 6 ? digits.replace(/./g, '$&$&') : digits
	const channel = (at: number) => Number.parseInt(six.slice(at, at + 2), 16)
	return { r: channel(0), g: channel(2), b: channel(4) }
}

function parseRgb(parts: string[]): Rgb | null {
	// Drops an alpha such as `50%`, but percentage channels too, so `rgb(10% 20% 30%)` has no
	// numbers left and gives `null`.
	const numbers = parts.filter((part) => !part.endsWith('%')).map(Number)
	const [r, g, b] = numbers
	if (r === undefined || g === undefined || b === undefined || numbers.some(Number.isNaN)) return null
	return { r: toByte(r), g: toByte(g), b: toByte(b) }
}

function parseOklch([l, c, h]: string[]): Rgb | null {
	if (!l || !c || !h) return null
	const lightness = l.endsWith('%') ? Number(l.slice(0, -1)) / 100 : Number(l)
	// Units aren't understood: `20deg` becomes NaN, and the colour is refused.
	const [chroma, hue] = [Number(c), Number(h)]
	return [lightness, chroma, hue].some(Number.isNaN) ? null : oklchToRgb(lightness, chroma, hue)
}

/** Converts by way of OKLab and its cone responses, with the published matrices. */
function oklchToRgb(lightness: number, chroma: number, hue: number): Rgb {
	const angle = (hue * Math.PI) / 180
	const a = chroma * Math.cos(angle)
	const b = chroma * Math.sin(angle)
	// Cubing undoes the cube root that OKLab takes of the cone responses.
	const long = (lightness + 0.3963377774 * a + 0.2158037573 * b) ** 3
	const medium = (lightness - 0.1055613458 * a - 0.0638541728 * b) ** 3
	const short = (lightness - 0.0894841775 * a - 1.291485548 * b) ** 3
	return {
		r: encodeChannel(4.0767416621 * long - 3.3077115913 * medium + 0.2309699292 * short),
		g: encodeChannel(-1.2684380046 * long + 2.6097574011 * medium - 0.3413193965 * short),
		b: encodeChannel(-0.0041960863 * long - 0.7034186147 * medium + 1.707614701 * short),
	}
}

const toByte = (value: number): number => Math.min(255, Math.max(0, Math.round(value)))

function encodeChannel(linear: number): number {
	// Colours outside sRGB are clipped channel by channel.
	const x = Math.min(1, Math.max(0, linear))
	return toByte(255 * (x <= 0.0031308 ? 12.92 * x : 1.055 * x ** (1 / 2.4) - 0.055))
}

const decodeChannel = (byte: number): number => {
	const c = byte / 255
	return c <= 0.04045 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
}

export const relativeLuminance = ({ r, g, b }: Rgb): number =>
	0.2126 * decodeChannel(r) + 0.7152 * decodeChannel(g) + 0.0722 * decodeChannel(b)

/** The contrast of two colours, from 1 to 21. `null` if a colour can't be read. */
export function contrastRatio(first: string, second: string): number | null {
	const colors = [parseCssColor(first), parseCssColor(second)]
	if (!colors[0] || !colors[1]) return null
	const luminances = [relativeLuminance(colors[0]), relativeLuminance(colors[1])]
	// The larger luminance goes on top, so the order of the colours doesn't matter. Adding 0.05
	// avoids a division by zero: white and black give 1.05 / 0.05 = 21, equal colours give 1.
	return (Math.max(...luminances) + 0.05) / (Math.min(...luminances) + 0.05)
}

export const contrastGrade = (ratio: number): 'AAA' | 'AA' | 'low' => {
	// Both limits are inclusive and the ratio isn't rounded first, so 4.49 is `low`.
	if (ratio >= 7) return 'AAA'
	return ratio >= 4.5 ? 'AA' : 'low'
}
