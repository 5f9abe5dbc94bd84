import { type ScriptBlock, splitScript } from './splitScript'

/** An episode or a chapter, line by line. The text before the first of them is a section too. */
export interface Section {
	/** The number in the heading, such as 3 in "第三集 灯塔" and "EP03". */
	number?: number
	/** The line of the heading. Empty if the section has none. */
	heading: string[]
	/** The lines between the heading and the first scene. */
	lead: string[]
	scenes: string[][]
}

export function readSections(text: string): Section[] {
	const lines = text.split('\n')
	const { blocks } = splitScript(text)
	const sections: Section[] = [{ heading: [], lead: lines.slice(0, blocks[0]?.at), scenes: [] }]
	for (const [index, block] of blocks.entries()) {
		const own = lines.slice(block.at, blocks[index + 1]?.at)
		if (block.kind === 'scene') sections.at(-1)!.scenes.push(own)
		else sections.push(openSection(block, own))
	}
	return sections
}

function openSection({ heading, lead, body }: ScriptBlock, [line = '', ...rest]: string[]): Section {
	const isScene = Boolean(lead || body)
	const text = isScene ? { lead: [], scenes: [rest] } : { lead: rest, scenes: [] }
	return { number: numberIn(heading ?? ''), heading: [line], ...text }
}

const DIGITS = '零一二三四五六七八九'

function numberIn(heading: string): number | undefined {
	const [, chinese, western] =
		/^(?:第\s*([\d零一二三四五六七八九十百]+)|(?:[a-z]+\.?\s*)?(\d+))/i.exec(heading.normalize('NFKC')) ?? []
	const written = chinese ?? western
	if (!written || /^\d+$/.test(written)) return written ? Number(written) : undefined
	let [whole, digit] = [0, 0]
	for (const sign of written) {
		const unit = { 十: 10, 百: 100 }[sign]
		if (unit) whole += (digit || 1) * unit
		digit = unit ? 0 : DIGITS.indexOf(sign)
	}
	return whole + digit
}
