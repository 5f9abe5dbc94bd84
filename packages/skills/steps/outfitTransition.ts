/*
 * Writes a contract for a clip in which one person changes clothes several times: who stays the
 * same, what visible event hides each change, when the changes happen, and what to avoid. The
 * build first brings the numbers into range, then settles the switch times, and only then writes
 * the lines, because the timeline relies on there being exactly one time fewer than there are
 * looks. Times given by the caller are used if their count fits; otherwise they are computed from
 * the looks and the duration. The values that were used go into `ctx.outfitTransition`.
 */
import { clamp } from '../clamp'
import { valuesOf } from '../keywords'
import { defineSkill } from '../skill'

/**
 * The table below is checked against this shape with `satisfies`, which keeps its exact keys as a
 * type. Annotating it as a `Record<string, Mechanism>` would turn them into plain strings, and the
 * option could no longer be limited to the known mechanisms.
 */
interface Mechanism {
	/**
	 * Appears in the line that introduces the mechanism and again in each switch of the timeline.
	 */
	name: string
	/**
	 * Stands inside parentheses after the name, once for each switch, so with seven looks it is
	 * repeated six times. Write it as a fragment without a closing full stop.
	 */
	switchText: string
	/** Lines for the prompt about what the whole film needs. */
	setup?: string[]
}

/** The visible events during which the clothes can change. */
const MECHANISMS = {
	M1: {
		name: 'outfit pulse',
		switchText:
			'a soft glow pulses outward from the centre of the torso; the outfit switches while the glow sweeps past the shoulders and clears the hem',
	},
	M2: {
		name: 'sleeve / skirt wipe',
		switchText: 'a long sleeve or hem sweeps across the frame and the outfit switches at the peak of the occlusion',
	},
	M3: {
		name: 'turn relay',
		switchText: 'the figure turns away, the outfit switches at the half-turn profile, then turns back to camera',
	},
	M4: {
		name: 'ribbon / sash wrap',
		switchText: 'a ribbon wraps around the body, briefly occludes it, and unwraps to reveal the new outfit',
	},
	M5: {
		name: 'fan sweep',
		switchText: 'a folding fan sweeps past the torso; the new outfit is there when the fan lowers',
	},
	M6: {
		name: 'petal / ink-wash burst',
		switchText: 'petals or ink-wash strokes wash over the outfit and disperse to reveal the new one',
	},
	M7: {
		name: 'mirror reflection leads',
		switchText: 'the reflection changes outfit first; the live figure matches it when their motions align',
	},
	M8: {
		name: 'fabric ripple',
		switchText: 'the fabric ripples across the garment like a flag and the new outfit settles as the ripple dies',
	},
	M9: {
		name: 'color sweep',
		switchText:
			'a band of colour sweeps from one side of frame to the other; the outfit is the new one when the band exits',
	},
	M10: {
		name: 'step / gesture beat hit',
		switchText:
			'the outfit switches exactly on a foot stomp, clap, spin-recover, or arm drop — the movement peak carries the change',
	},
	M11: {
		name: 'accessory trigger',
		switchText: 'a light touch on a hairpin, earring, or waist pendant triggers the outfit change',
	},
	M12: {
		name: 'embroidery / texture growth',
		switchText: 'patterns and colour spread across the garment and the clothing structure morphs as they grow',
	},
	M13: {
		name: 'sticker fly-in (six-figure collage)',
		switchText:
			"a white hand-shaped cursor pointer clicks one of the flanking full-person sticker figures; a full-body cutout copy of that figure flies diagonally from its anchor position toward the centre while scaling up; when the copy overlaps the central character's head, shoulders, waist and posture exactly, the central character's outfit becomes the copy's outfit AND the central character's pose advances to the next beat in the user-supplied action timeline (no reset, no loop, no freeze)",
		setup: [
			'ARCHITECTURE — this is a multi-element scene render, NOT a two-keyframe morph. The model receives six character reference images via agnes REFERENCE mode (NOT first-last-frame); every reference anchors a distinct visual element in the scene. Do not treat this as a smooth morph between two keyframes — the flanking cutouts, the cursor, and the flying copy must each be present and animate independently.',
			'Each of the six flanking sticker figures is a FULL-PERSON CUTOUT — the SAME face, hair, skin, body proportions, height, and overall silhouette as the central character, each wearing a DIFFERENT outfit. The cutout is the entire character from head to feet, with a clear white outline glued to the real body contour along the head, shoulders, torso, arms, hands, hips, legs, and shoes.',
			'The cutout is NOT a piece of clothing, NOT a rectangular thumbnail, NOT a half-body crop, NOT a head-only portrait, NOT a torso fragment. If any portion of the head, hands, feet, or outfit edge is missing, the sticker is wrong.',
			"REFERENCE BINDING — map each flanking sticker to its corresponding character reference image: <Picture 1> = sticker L1 (first outfit switch target), <Picture 2> = sticker L2, <Picture 3> = sticker L3, <Picture 4> = sticker L4, <Picture 5> = sticker L5, <Picture 6> = sticker L6 (final outfit switch target). The reference image is the source of truth for that sticker's face, hair, body proportions, and outfit — render the sticker so it visually matches its <Picture N>. Do NOT swap, reorder, or substitute references between stickers.",
			'Six anchor positions around the central character: top-left, top-right, middle-left, middle-right, bottom-left, bottom-right. The original cutouts never move, fade, or vanish — they stay in their anchor slots for the entire clip. Only the cursor pointer and the flying COPY move.',
			'A white hand-shaped cursor pointer appears in frame and clicks the flanking figures in the user-supplied order. On each click, a full-body cutout COPY of the clicked figure flies diagonally toward the centre while scaling up; the white outline stays glued to the figure contour during flight. The cursor leaves a faint trailing line as it travels between stickers so the click order is readable.',
			"The switch happens the instant the flying copy aligns with the central character on head / shoulders / waist / posture: the central character's outfit becomes the copy's outfit, AND the central character's ACTION advances to the next beat in the user-supplied action timeline. The pose does NOT reset, freeze, loop, or restart at each switch — it is one continuous motion that evolves beat-by-beat (e.g. approaches camera → hand drops to waist → turns left → tilts head → shifts weight → reaches pocket → turns back to camera). The outfit change is layered on top of the running motion; the motion is the substrate, the outfit is the surface.",
			"The central character's face is the only constant: same face, same hair, same accessories, same body type, same proportions in every frame. Only the outfit changes; the action evolves continuously; the cutouts flank as full people throughout.",
			"NEVER render the flanking stickers as floating clothes, dresses, jackets, accessories, rectangular thumbnails, half-body crops, head-only portraits, body fragments, or any non-cutout shape. NEVER show two different outfits on the same face at once. NEVER reset, loop, freeze, or restart the central character's pose across switches — the action timeline is one continuous motion. NEVER move the camera, zoom, pan, or rotate. NEVER drop or skip a <Picture N> reference — all six must visibly flank the central character.",
		],
	},
} satisfies Record<string, Mechanism>

/** The times of the changes, in seconds, for five looks in a film of eight seconds. */
const DEFAULT_SWITCH_TIMES = [1.25, 2.95, 4.4, 6.55]

/** Spreads the changes over most of the film. The last look holds for the rest. */
function spreadSwitches(looks: number, durationSec: number): number[] {
	// The hand-set times apply to this exact pair only; an even spread would give 1.64, 3.28, 4.92
	// and 6.56. The constant itself is returned and travels on into `ctx`, so treat the result as
	// read-only.
	if (looks === 5 && durationSec === 8) return DEFAULT_SWITCH_TIMES
	// The last change falls at 82% of the clip. Three looks in 10 seconds give a step of 4.1, so
	// changes at 4.1 and 8.2 and a final hold of 1.8 seconds. `looks` must be at least 2, or this
	// divides by zero; the build's clamp sees to that.
	const step = (durationSec * 0.82) / (looks - 1)
	// Each time is rounded from its own multiple of the step, so the rounding errors don't add up.
	// Seven looks in 8 seconds give 1.09, 2.19, 3.28, 4.37, 5.47 and 6.56, whereas adding a
	// rounded 1.09 six times would end at 6.54.
	return Array.from({ length: looks - 1 }, (_, index) => Math.round((index + 1) * step * 100) / 100)
}

/**
 * Blank parts must go before the conversion, because `Number('')` is 0 and a trailing comma would
 * otherwise count as a switch at the start. Parts that aren't numbers turn into NaN and are
 * dropped, so "1.5s, 3" yields only 3. The result can therefore be shorter than the list that was
 * written, and the build compares its length with the number of looks. An empty string gives an
 * empty list.
 */
const parseTimes = (text: string): number[] =>
	text
		.split(',')
		.filter((part) => part.trim() !== '')
		.map(Number)
		.filter(Number.isFinite)

/** At least one decimal, at most two. */
const formatTime = (seconds: number): string => `${seconds.toFixed(2).replace(/0$/, '')}s`

export const outfitTransition = defineSkill({
	id: 'outfit-transition',
	name: 'Outfit Transition',
	description:
		'Outfit-change switch contract for a SINGLE character: mechanism M1-M13, switch-point timeline, identity continuity. M13 = sticker fly-in — six FULL-PERSON cutouts flanking the central character, rendered via agnes REFERENCE mode (NOT flf): the video node needs six character reference images (one per outfit) and data.allRefs: true.',
	modality: 'video',
	attribution: 'After dressing-room films: one person, one frame, and a visible reason for every change.',
	optionsFields: {
		mechanism: {
			kind: 'enum',
			values: valuesOf(MECHANISMS),
			default: 'M10',
			description:
				'How the outfit switches (a visual event, not a model tier). M13 = sticker fly-in — 6 character refs into agnes reference mode (NOT flf; video node needs data.allRefs: true).',
		},
		looks: {
			kind: 'number',
			min: 2,
			max: 7,
			default: 5,
			description:
				'Number of looks L0..Ln (one character, N outfits). M13 requires 7 (initial + 6 switches) to populate its six flanking figures.',
		},
		durationSec: { kind: 'number', min: 4, max: 15, default: 8, description: 'Total clip duration in seconds.' },
		switchTimes: {
			kind: 'string',
			description:
				'Comma-separated switch times in seconds (e.g. "1.10,2.35,3.60,4.85,6.10,7.00"); must have looks-1 entries.',
		},
	},
	// The defaults for mechanism, looks and duration repeat those in `optionsFields`; change both
	// together, so that the options describe what the build does.
	build:
		({ mechanism = 'M10', looks: askedLooks = 5, durationSec: askedSec = 8, switchTimes: written = '' }) =>
		({ prompt, ctx }) => {
			// Rounding comes first, since the looks are counted and compared with a list's length:
			// 2.6 becomes 3. Zero and NaN are falsy and turn into 5 before the clamp, so a 0 gives
			// five looks and not the minimum of two, while 9 is cut to 7.
			const looks = clamp(Math.round(askedLooks) || 5, 2, 7)
			// Zero and NaN fall back to 8 in the same way, and 2 is raised to 4. The duration
			// isn't rounded, so a clip of 7.5 seconds stays that long.
			const durationSec = clamp(askedSec || 8, 4, 15)
			const times = parseTimes(written)
			// The written times are taken as a whole or not at all. Two times for five looks are
			// discarded, not filled up, and the computed ones replace them. With nothing written
			// the length is 0, which never equals `looks - 1`, as that is at least 1.
			const switchTimes = times.length === looks - 1 ? times : spreadSwitches(looks, durationSec)
			// The annotation is needed for `setup`: entries other than M13 don't have it, so
			// destructuring the table's own union type wouldn't compile. The empty default lets
			// the lines below test its length.
			const { name, switchText, setup = [] }: Mechanism = MECHANISMS[mechanism]
			// The index of a time is the look that ends there. With the defaults the timeline runs
			// from "1.25s: L0 -> L1" to "6.55s: L3 -> L4" and closes with "6.55s-8s: final look L4
			// holds." The assertion on `at(-1)` relies on `switchTimes` never being empty, which
			// two or more looks guarantee. The caller's prompt comes last, after the general rules
			// and without a label.
			const lines = [
				'Outfit-change contract (single character, single setting):',
				'- ONE identical person throughout — same face, hair, skin, body proportions in every frame.',
				`- Mechanism ${mechanism} (${name}) carries every switch.`,
				...(setup.length > 0 ? ['', ...setup] : []),
				`- Timeline (${durationSec}s, ${looks} looks):`,
				...switchTimes.map((time, look) => `  ${formatTime(time)}: L${look} -> L${look + 1} (${name}, ${switchText})`),
				`  ${formatTime(switchTimes.at(-1)!)}-${durationSec}s: final look L${looks - 1} holds.`,
				'- Continuity: motion flows across each switch (no pose reset); outfits never fuse or leave residue from the previous look; camera framing stays fixed.',
				'- Expression track: continuity of gaze and micro-expressions per segment; the face reacts to the switch beats, never freezes.',
				'- Composition: the character stays centred and full-body throughout — never off-screen, never cropped to face only.',
				'',
				'Avoid: extra people appearing at any time; the same face wearing two different outfits in one frame; outfit residue after a switch; camera movement (fixed framing); text, logos, watermarks.',
				'',
				prompt,
			]
			// Records the values after clamping and fallback, so a request for 9 looks shows up as
			// 7, with the six times that the prompt states.
			return {
				prompt: lines.join('\n'),
				ctx: { ...ctx, outfitTransition: { mechanism, looks, durationSec, switchTimes } },
			}
		},
})
