// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { CanvasNode, JobRecord, NodeData } from '#shared'
import { answerPages } from '../../../../tests/answerPages'
import { LocaleProvider } from '../../../core/locale'
import { registerNodes } from '../..'
import { usePrompts } from '../promptState'
import { OriginFacts } from './OriginFacts'

// The kinds have to be registered before a case is drawn, since `OriginFacts` looks up the node's
// kind.
registerNodes()

afterEach(cleanup)

/**
 * The two prompts differ, so the cases can tell that the typed one is shown and put back.
 */
const MADE = { input: { prompt: 'A fox. Style: noir', typedPrompt: 'A fox' }, modelId: 'painter' }
/**
 * The upload's id isn't the shown one and there is a prompt, so without a record this counts as
 * generated.
 */
const GENERATED = { fileIds: ['made'], imageFileId: 'mine', prompt: 'A cat' }

test.each<[what: string, data: NodeData, jobs: object[], shown: RegExp]>([
	['a generated picture', GENERATED, [MADE], /已生成.*painter.*A fox放回提示词$/],
	['one whose request was edited', GENERATED, [{ input: { prompt: 'A fox' } }], /已生成.*A fox$/],
	['one whose record was cleared', GENERATED, [], /已生成$/],
	['an uploaded one', { ...GENERATED, fileIds: ['mine', 'made'] }, [], /已上传$/],
	['the picture of a library', { type: 'asset_library' }, [], /已上传$/],
	['a song, whose words nobody is to speak', {}, [{ ...MADE, type: 'music_gen' }], /A fox$/],
])('%s tells where it comes from', async (what, { type = 'image', ...data }, jobs, shown) => {
	// Each case has an address of its own, so an answer kept from an earlier case couldn't be
	// taken for this one.
	const url = `vellora-asset://asset/${encodeURIComponent(what)}`
	const rows = jobs.map((job) => ({ type: 'image_gen', ...job }) as JobRecord)
	answerPages({ jobs: { list: (filter) => ({ rows: filter?.assetUrl === url ? rows : [], total: rows.length }) } })
	const node = { id: 'n', type, data: { ...data, assetUrls: [url] } } as unknown as CanvasNode
	const { container } = render(
		<LocaleProvider>
			<OriginFacts node={node} kind="image" />
		</LocaleProvider>,
	)
	// While the answer is pending the status is `…`, so this waits for the final text.
	await screen.findByText(/^已/)
	expect(container.textContent).toMatch(shown)
	const button = screen.queryByText('放回提示词')
	// The patterns end in `$`, so they have already shown whether the button belongs to this case.
	if (!button) return
	fireEvent.click(button)
	expect(usePrompts.getState().n).toEqual({ putBack: 'A fox' })
})
