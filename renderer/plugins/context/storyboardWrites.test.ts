// @vitest-environment jsdom
import { QueryObserver } from '@tanstack/react-query'
import { beforeEach, expect, test } from 'vitest'
import { blankShot, type ParsedShot, type ScriptRecord } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { restartHistory, stepBack } from '../../canvas/workspace/steps'
import { mainQueryClient } from '../../core/answers'
import { queryCatalog } from '../../storyboard/queryCatalog'
import { changeShots, shotsNow } from '../../storyboard/shotEdits'
import { openProcedures } from './procedures'

const PROJECT = { projectId: 'default' }
const shot = (desc: string, number?: number): ParsedShot => ({ ...blankShot(), desc, number })
/**
 * Plays the user, who changes the text of the first shot in S01. The shots after it are kept, so a
 * test can see whether a plugin's shot outlives the next edit.
 */
const type = (desc: string) => changeShots('S01', ([first, ...others]) => [{ ...first!, desc }, ...others])
const words = (shots: ParsedShot[] = []) => shots.map(({ desc }) => desc)

let pages: ReturnType<typeof answerPages>
/**
 * `stored` and `frames` play the data of the main process, which the answers below read and
 * replace.
 */
let stored: Record<string, ParsedShot[]>
let frames: Record<string, string>

beforeEach(async () => {
	restartHistory()
	stored = { S01: [shot('Rain', 1)] }
	frames = {}
	// Holds only a few fields, hence the double cast.
	const script = { id: 's', updatedAt: 1, result: { scenes: [{ index: 0, shots: [] }] } } as unknown as ScriptRecord
	pages = answerPages({
		project: {
			getShots: () => stored,
			getShotNumbers: () => ({ S01: 1 }),
			setShots({ sceneId, shots }) {
				// Makes a new object, so that an answer handed out earlier does not change
				// afterwards.
				stored = { ...stored, [sceneId]: shots as ParsedShot[] }
				return {} as never
			},
			getStoryboardFrames: () => frames,
			setStoryboardFrame: ({ key, value }) => (frames = { ...frames, [key]: value }),
		},
		scripts: {
			latestForProject: () => script,
			parse: () => ({ jobId: 'j', scriptId: 's', canUndo: true }),
			undo: () => true,
		},
	})
	const { script: scripts, project } = queryCatalog
	// Fills the cache first, because an edit works on the list that the page already has.
	await mainQueryClient.fetchQuery(scripts.latestForProject.queryOptions(PROJECT))
	await mainQueryClient.fetchQuery(project.getShots.queryOptions(PROJECT))
})

test('a plugin adds a shot while somebody types into another one: both are stored and shown', async () => {
	const { get, set } = openProcedures.project.shots
	// Not awaited yet, so that the user types while the read is under way. The plugin must then
	// receive `Rain on`, not the `Rain` that was stored.
	const reading = get(PROJECT)
	type('Rain on')
	const { S01 = [] } = await reading
	expect(words(S01)).toEqual(['Rain on'])
	// The plugin's list still says `Rain on` when the user types again. That edit sends the whole
	// list, so it must already contain `Snow`, or only one shot would be stored.
	const adding = set({ ...PROJECT, sceneId: 'S01', shots: [...S01, { desc: 'Snow' }] })
	type('Rain on the sea')
	await adding
	expect(words(stored.S01)).toEqual(['Rain on the sea', 'Snow'])
	expect(words(shotsNow('S01'))).toEqual(['Rain on the sea', 'Snow'])
	// The fields that the plugin has left out are filled in, because the storyboard needs them.
	expect(shotsNow('S01')?.[1]).toMatchObject(shot('Snow', 2))
})

test('a shot that a plugin reads and writes back stays as it is', async () => {
	// Sets fields beyond text and number, because the list is parsed with `GivenShot` and passed
	// through `showShots` on its way, and neither may drop or change them.
	const long = { ...shot('Rain', 1), durationSec: 10, extras: { reviewStatus: 'approved', costume: ['Red scarf'] } }
	stored = { S01: [long] }
	await openProcedures.project.shots.set({ ...PROJECT, sceneId: 'S01', shots: [long] })
	expect(stored.S01).toMatchObject([long])
})

test('what a plugin writes is shown; with a new draft go the undo steps of the one before, which can be had back', async () => {
	// The subscription acts like a component that shows the frames. Its first answer is awaited as
	// `{}`, so the later match with `a.png` proves that the frames were read again.
	const shown = new QueryObserver(mainQueryClient, queryCatalog.project.getStoryboardFrames.queryOptions(PROJECT))
	const stop = shown.subscribe(() => {})
	await expect.poll(() => shown.getCurrentResult().data).toEqual({})
	await openProcedures.storyboard.setFrame({ ...PROJECT, key: 'EP01-S01-001:0', value: 'a.png' })
	await expect.poll(() => shown.getCurrentResult().data).toEqual(frames)
	stop()

	type('Fog')
	await openProcedures.scripts.parse({ rawText: 'EXT. SEA' })
	// Typing `Fog` was an edit that could be undone, but its step belongs to the draft that
	// `parse` has just replaced.
	expect(stepBack()).toBe(false)
	// With no step left, Ctrl+Z must go to the draft itself and ask for `scripts.undo`, which
	// `canUndo: true` in the answer to `parse` has allowed.
	document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'z', ctrlKey: true, bubbles: true }))
	expect(pages.asked).toContain('scripts.undo')
})
