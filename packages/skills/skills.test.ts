/*
 * Pins down what skills make of a prompt, what they record in the context, and which requests are
 * accepted. The single-skill tests go through `run`, which builds one step and sends the prompt
 * through a real pipeline, so the merging of the context is tested as well. Since steps use no
 * model, time or random numbers, whole texts can be compared. A change to the wording of a skill
 * therefore has to be repeated in the tables here.
 */
import { expect, test } from 'vitest'
import * as z from 'zod'
import { buildSkillStep, listSkills, runSkillPipeline, SKILL_IDS, SKILL_REQUEST_FIELDS, type SkillContext } from '.'

/**
 * Runs one skill by itself on an image request. `ctx` stands for the decisions of earlier steps;
 * without it the skill starts with none.
 */
const run = (id: string, prompt: string, options?: Record<string, unknown>, ctx?: SkillContext) =>
	runSkillPipeline({ prompt, modality: 'image', ctx }, [buildSkillStep(id, options)])

const FOX = 'a red fox in the snow'
/**
 * The whole result for `FOX` with a style, an aspect and the negative aspects. It shows their
 * order: medium and subject, style details, aspect ratio, then what to avoid.
 */
const PHOTOGRAPH =
	`Editorial photograph: ${FOX}. shot on 35mm, natural light, shallow depth of field, neutral palette ` +
	'high resolution, sharp focus on the subject, film-grain subtle Aspect ratio 16:9. ' +
	'Avoid: overly saturated colors; plastic skin texture; studio-strobe harsh shadows.'
/**
 * Eight short phrases without a sentence. The same text serves two rows: by default it has to come
 * back unchanged, and with `detectTagSaladOnly` it gets a note.
 */
const TAGS = 'neon city, rain, night, cyberpunk, wide shot, reflections, wet asphalt, crowds'

// Options beat the words of the prompt: `security` is used although the prompt speaks of a webcam.
// Limits of the skill beat options: a lower third stays at 12 words when 20 are asked for. A count
// of 2.5 is repeated in the heading but gives two directions. `epicentre` contains "epic" and
// still stays as it is, because keywords have to be whole words; its double space and line break
// survive too, since nothing was rewritten.
test.each<[skill: string, prompt: string, options: Record<string, unknown>, whole: string]>([
	[
		'enhance-prompt',
		` ${FOX}\n`,
		{ style: 'auto', aspect: '' },
		`Clean digital illustration: ${FOX}. centered subject, intentional negative space, balanced visual weight ` +
			'vector-clean lines, deliberate color palette, no accidental gradients',
	],
	['enhance-prompt', FOX, { style: 'photograph', aspect: '16:9', withNegativeAspects: true }, PHOTOGRAPH],
	['enhance-prompt', ' \n', { style: 'icon', aspect: '1:1' }, ''],
	[
		'enhance-prompt',
		'画面中一只狐狸站在雪地里',
		{ aspect: '1:1', withNegativeAspects: true },
		'画面中一只狐狸站在雪地里 Aspect ratio 1:1.',
	],
	['enhance-prompt', '把@Image1这张照片变成夜晚', {}, '把@Image1这张照片变成夜晚'],
	[
		'scene-categories',
		'a man and a woman at a table',
		{ withNegativeAspects: true },
		'Character study: a man and a woman at a table. subject occupies the rule-of-thirds intersection, eye-line at ' +
			'upper third. natural skin texture, environmental light shaping the face, no glamour filter. ' +
			'Avoid: mannequin pose; instagram filter; centered dead-on mugshot.',
	],
	['scene-mood', '', {}, '\nMood: natural.\nPalette direction: terracotta 25° / 18%, olive 90° / 14%, cream 60° / 8%.'],
	[
		'audio-prompt',
		'a voice over rain',
		{},
		'a voice over rain\n\nSound design: a voice reading or performing, character + pace + emotion.\n' +
			'Mix: clean recording, no background noise, intelligible at moderate volume.',
	],
	[
		'video-prompt',
		'a quiet morning',
		{ angle: 'low', anchors: ['logo', 'face'], fps: 60 },
		'Shot contract:\n- Angle: low\n\nFragile anchors (must NOT change):\n' +
			'- logo: use locked framing, no label redesign\n- face: preserve identity, do not drift across beats\n\n' +
			'Subject: a quiet morning',
	],
	[
		'lighting',
		'rain on the window',
		{ atmosphere: 'none' },
		'Lighting: soft window light, motivated from off-frame (use: naturalism, food, lifestyle — large soft source with ' +
			'bounce).\nExample phrasing: "large soft window light from right, gentle bounce on the plate"\n\n' +
			'Subject: rain on the window',
	],
	[
		'source-look',
		'a vintage webcam clip',
		{ look: 'security' },
		'Match the "security / dashcam" source-look:\n- Format: horizontal 16:9 (or 4:3)\n' +
			'- Camera: locked high-angle camera, no response to events\n' +
			'- Image tells: timestamp burn-in feel, low-light noise, no motion smoothing\n' +
			'- Audio tells: silent or low-bandwidth audio, no music\n\nSubject: a vintage webcam clip',
	],
	[
		'brainstorming',
		'a logo',
		{ count: 2.5, focus: 'mixed' },
		'Brainstorm 2.5 directions for: a logo\nMix: one safe, one surprising, one contrarian.\n\n' +
			'Direction 1: [one-sentence pitch]\nTradeoffs: [2 bullets]\nWhen to pick: [one line]\n\n' +
			'Direction 2: [one-sentence pitch]\nTradeoffs: [2 bullets]\nWhen to pick: [one line]\n' +
			'Recommendation: [which direction to lead with and why]',
	],
	[
		'design-brief',
		'a shop',
		{ depth: 'short' },
		'Design brief for: a shop\n\n## Goal\n[one paragraph]\n\n## Audience\n[one paragraph]\n\n## Tone\n[one paragraph]',
	],
	[
		'video-caption',
		'introduce the chef',
		{ maxWords: 20, language: 'French' },
		"A lower-third identification: 'NAME — ROLE'.\nConstraints: ≤ 12 words; legible in 2-3 seconds; no abbreviations, " +
			'no marketing tone, no exclamation marks.\nOutput language: French.\n\nSource intent: introduce the chef\n\nCaption:',
	],
	[
		'video-anti-slop',
		'Epic cinematic shot',
		{},
		'physical scale, crowd size, lens distance shot scale, camera move, lighting, grade shot\n\n' +
			'(rewrote 2 empty-evaluator word(s) to physical descriptions)',
	],
	[
		'video-anti-slop',
		'8K, masterpiece, a fox runs',
		{},
		',, a fox runs\n\n(rewrote 2 empty-evaluator word(s) to physical descriptions)',
	],
	[
		'video-anti-slop',
		'Highly   detailed portrait,  no watermark',
		{},
		'the two details that matter, named portrait, clean unbroken frame\n\n' +
			'(rewrote 2 empty-evaluator word(s) to physical descriptions)',
	],
	['video-anti-slop', 'epicentre,  drawing\n', {}, 'epicentre,  drawing\n'],
	['video-anti-slop', TAGS, {}, TAGS],
	[
		'video-anti-slop',
		TAGS,
		{ detectTagSaladOnly: true },
		`${TAGS}\n\n(rewrote 0 empty-evaluator word(s) to physical descriptions)\n(tag-salad pattern detected — rewrite as ` +
			'shooting-brief prose: one sentence per element — subject, action, camera, light, sound)',
	],
	[
		'3d-prompt',
		'a red dragon statue',
		{},
		'a red dragon statue, single isolated character, neutral symmetric pose, arms clear of the body, medium-poly ' +
			'preview mesh, readable silhouette at a glance, consistent single material, Avoid: background scenery, multiple ' +
			'objects, text or logos, transparency, thin shells, extreme fine detail',
	],
	[
		'3d-prompt',
		'  Brass Lantern ',
		{ target: 'print', withAvoidLine: false },
		'Brass Lantern, single isolated object, centered, sitting on no surface, watertight manifold mesh, uniform wall ' +
			'thickness, printable without support towers',
	],
])('%s rewrites %j with %j', async (skill, prompt, options, whole) => {
	// `toBe` compares the complete text, so a changed space or line break fails as well.
	expect((await run(skill, prompt, options)).prompt).toBe(whole)
})

// Shows how a skill decides when several keywords compete. One chase doesn't outweigh a woman, but
// a fight and a chase together do. "Extreme close-up" has to give `ECU`, although it contains
// "close-up". The Chinese rows hold words with two readings: 手持 means a handheld camera in one
// prompt and a girl holding flowers in the other, and 吉他, a guitar, contains the character for
// "he" without being an actor.
test.each<[skill: string, prompt: string, ctx: SkillContext]>([
	['scene-categories', 'a woman runs, a chase', { sceneCategory: 'character' }],
	['scene-categories', 'a woman, a fight, a chase', { sceneCategory: 'action' }],
	['scene-mood', 'warm neon night', { sceneMood: 'golden-hour' }],
	['cinematic-style', 'a still of a drone pass', { cinematicStyle: 'drone' }],
	['cinematic-style', 'cinéma VERITÉ', { cinematicStyle: 'handheld' }],
	['cinematic-style', 'a quiet street', { cinematicStyle: '35mm-anamorphic' }],
	['cinematic-style', '用DV手持拍摄，女孩手持鲜花', { cinematicStyle: 'handheld' }],
	['cinematic-style', '女孩手持鲜花，俯瞰城市', { cinematicStyle: 'drone' }],
	['scene-mood', '霓虹灯下的街道', { sceneMood: 'neon' }],
	['motion', '吉他掉在地上，烟雾升起', { motion: { subject: 'environment' } }],
	['video-prompt', 'a closeup of her face, slow push in', { shotSize: 'CU', movement: 'push-in', lens: null, fps: 24 }],
	['video-prompt', 'extreme close-up of the eyes', { shotSize: 'ECU' }],
	['video-prompt', 'track the runner', { movement: 'lateral', subjectRelation: 'follows', support: null }],
	[
		'lighting',
		'a candle in the fog at night',
		{ lighting: { source: 'practical', temperature: 'moonlight', atmosphere: 'mist' } },
	],
	[
		'motion',
		'she will lift the cup',
		{ motion: { subject: 'actor', force: 'moderate', beat: 'single', durationSec: 6 } },
	],
	['source-look', 'a vintage webcam clip', { sourceLook: 'vintage-film' }],
	['video-caption', 'the opening of chapter two', { captionKind: 'title-card', captionMaxWords: 6 }],
])('%s finds in %j what it needs', async (skill, prompt, ctx) => {
	// `toMatchObject` looks only at the keys in the row, so a skill may record more. A `null` in a
	// row has to be there as `null`; a missing key would fail.
	expect((await run(skill, prompt)).ctx).toMatchObject(ctx)
})

// The third prompt asks to turn a photo into an oil painting. It names both media, and the result
// has to win over the source.
test.each([
	['一位老人的肖像照片', 'Editorial photograph'],
	['江南水墨山水', 'Traditional painting'],
	['把照片变成油画', 'Traditional painting'],
	['扁平插画风格的城市', 'Clean digital illustration'],
	['外卖应用的用户界面', 'High-fidelity UI mockup'],
])('the medium of %s is told by its words', async (prompt, medium) => {
	// Given a string, `toMatch` looks for it literally, so the full stop isn't a wildcard. The
	// medium has to stand directly before the unchanged prompt.
	expect((await run('enhance-prompt', prompt)).prompt).toMatch(`${medium}: ${prompt}.`)
})

// "manners" contains "man" and "panorama" contains "pan", and neither may count as a keyword. The
// contexts differ: `scene-categories` removes the earlier `sceneCategory`, because it decides that
// key itself and found nothing, while `video-prompt` leaves it alone. Keys of other origin, here
// `kept`, survive in both cases.
test.each([
	['scene-categories', 'manners of a red fox', { kept: 1 }],
	['video-prompt', 'a panorama of the bay', { kept: 1, sceneCategory: 'action' }],
])('%s leaves a prompt alone that it has no word for', async (skill, prompt, ctx) => {
	expect(await run(skill, prompt, {}, { kept: 1, sceneCategory: 'action' })).toEqual({ prompt, ctx })
})

test('a motion of six seconds in one beat comes with a schedule, others without', async () => {
	// Six seconds and a single beat are the defaults, so no options are needed to get the
	// schedule.
	expect((await run('motion', 'x')).prompt).toContain('\n\nSample beat schedule for 6s shot:\n  0-2s: setup (')
	expect((await run('motion', 'x', { beat: 'action' })).prompt).not.toContain('Sample')
	// One second is raised to two, and the context records the raised value, not the requested
	// one.
	const short = await run('motion', 'x', { durationSec: 1 })
	expect(short.prompt).not.toContain('Sample')
	expect(short.ctx).toMatchObject({ motion: { durationSec: 2 } })
})

// The looks count from L0, so seven looks need six switches and end with L6. Without options there
// are four switches at fixed, uneven times. With another number of looks or another length they
// are spread evenly up to 82 per cent of the clip: 8 × 0.82 = 6.56 and 8.5 × 0.82 = 6.97. Given
// times keep their order, and entries that aren't numbers are dropped, so `5, x, , 2` suits three
// looks. `1,2` has too few times for four switches, and the default times are used.
test.each<[options: Record<string, unknown>, times: string, last: string]>([
	[{}, '1.25s 2.95s 4.4s 6.55s', '6.55s-8s: final look L4 holds.'],
	[{ looks: 7 }, '1.09s 2.19s 3.28s 4.37s 5.47s 6.56s', '6.56s-8s: final look L6 holds.'],
	[{ durationSec: 8.5 }, '1.74s 3.49s 5.23s 6.97s', '6.97s-8.5s: final look L4 holds.'],
	[{ looks: 3, switchTimes: '5, x, , 2' }, '5.0s 2.0s', '2.0s-8s: final look L2 holds.'],
	[{ switchTimes: '1,2' }, '1.25s 2.95s 4.4s 6.55s', '6.55s-8s: final look L4 holds.'],
])('clothes change at their times with %j', async (options, times, last) => {
	// The mechanism is fixed, so that the rows differ only in their times.
	const { prompt } = await run('outfit-transition', 'a dancer', { mechanism: 'M13', ...options })
	// Collects the times of the indented switch lines. The line of the final look isn't among
	// them, because "final" follows its colon and not a look's number; the next assertion checks
	// it.
	expect([...prompt.matchAll(/^ {2}(\S+): L\d/gm)].map(([, time]) => time).join(' ')).toBe(times)
	expect(prompt).toContain(`\n  ${last}\n- Continuity`)
	// The `s` flag lets the dots run across line breaks. Without the `m` flag, `$` is the end of
	// the whole text, so the user's prompt has to come last.
	expect(prompt).toMatch(/carries every switch\.\n\nARCHITECTURE — .+\n- Timeline .+\n\na dancer$/s)
})

test('steps run in the order given, each on the text of the one before', async () => {
	const enhance = buildSkillStep('enhance-prompt')
	const scene = buildSkillStep('scene-categories')
	const { prompt, ctx } = await runSkillPipeline({ prompt: 'a woman reading a book' }, [enhance, scene])
	// The second skill wraps the text of the first, which is why its own heading stands in front.
	// In the opposite order the two headings would change places.
	expect(prompt).toMatch(/^Character study: Clean digital illustration: a woman reading a book\. centered subject/)
	// Only the scene skill has recorded a decision; the enhancement adds no key.
	expect(ctx).toEqual({ sceneCategory: 'character' })
	// Without steps the prompt comes back as it was. The result also has a `ctx` of `undefined`,
	// which `toEqual` treats like a missing key.
	expect(await runSkillPipeline({ prompt: FOX }, [])).toEqual({ prompt: FOX })
})

test('an id that nobody registered is named', () => {
	// The error comes from building the step and not from running it, so the call is wrapped in a
	// function and nothing is awaited.
	expect(() => buildSkillStep('sparkle')).toThrow(`Unknown skill id "sparkle". Registered: ${SKILL_IDS.join(', ')}`)
})

// A skill may be chosen twice, and options may be given for a skill that isn't chosen, as in the
// first row. Unknown ids are refused in both fields. Permitted values are compared exactly: 25
// frames pass and 27 don't, and a shot size in small letters is refused.
test.each([
	[{ skills: ['scene-mood', 'scene-mood'], skillOptions: { 'enhance-prompt': { aspect: '' } } }, true],
	[{ skills: ['sparkle'] }, false],
	[{ skillOptions: { sparkle: {} } }, false],
	[{ skillOptions: { 'video-prompt': { fps: 25, anchors: ['face', 'face'] } } }, true],
	[{ skillOptions: { 'video-prompt': { fps: 27 } } }, false],
	[{ skillOptions: { 'video-prompt': { shotSize: 'cu' } } }, false],
])('a request with %j passes: %s', (request, passes) => {
	expect(z.object(SKILL_REQUEST_FIELDS).safeParse(request).success).toBe(passes)
})

// An unknown name is treated differently at the two levels. As a skill id it makes the request
// fail, because that object is strict; as an option of a known skill it is silently removed.
test('unknown options of a known skill are dropped; lists carry no code', () => {
	const request = { skillOptions: { 'scene-mood': { mood: 'noir', sparkle: 1 } } }
	expect(z.object(SKILL_REQUEST_FIELDS).parse(request)).toEqual({ skillOptions: { 'scene-mood': { mood: 'noir' } } })
	// `structuredClone` throws on functions, so this would fail if `listSkills` left `build` in
	// its entries. The comparison also fixes the order of the list.
	expect(structuredClone(listSkills()).map((skill) => skill.id)).toEqual(SKILL_IDS)
})
