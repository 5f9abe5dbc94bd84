/** A term of film-making that the user can choose. */
export interface FilmTerm<Id extends string = string> {
	id: Id
	label: string
	/**
	 * Holds the same text as `label`, because `terms` fills both from one column of a row.
	 */
	en: string
	desc: string
}

/**
 * Turns rows of three texts into terms. The `const` type parameter keeps the ids as literal types,
 * so `SHOT_SIZES` holds `FilmTerm<'els' | 'ws' | …>` and not just terms with some string. A
 * duplicate id would go unnoticed here, and `labelIn` would then find the first of the two.
 */
const terms = <const Id extends string>(rows: [id: Id, label: string, desc: string][]): FilmTerm<Id>[] =>
	rows.map(([id, label, desc]) => ({ id, label, en: label, desc }))

/**
 * Ordered from the widest shot to the closest.
 */
export const SHOT_SIZES = terms([
	['els', 'ELS', 'Extreme wide environment, people like ants'],
	['ws', 'WS', 'Full body + large environment'],
	['fs', 'FS', 'Just fits full body'],
	['ms', 'MS', 'Waist up, everyday conversation'],
	['mcu', 'MCU', 'Chest up · balances expression and action'],
	['cu', 'CU', 'Face fills frame, emotional impact'],
	['ecu', 'ECU', 'Eyes/lips/prop detail'],
])

/**
 * A zoom changes the focal length while the camera stays in place; push-in and pull-out move the
 * camera itself.
 */
export const CAMERA_MOVEMENTS = terms([
	['static', 'Static', "Camera doesn't move"],
	['push-in', 'Push-In', 'Physical forward movement, intensifies emotion'],
	['pull-out', 'Pull-Out', 'Move backward, reveals environment/isolation'],
	['zoom-in', 'Zoom In', 'Change focal length, space compressed'],
	['zoom-out', 'Zoom Out', 'Focal length change accommodates more elements'],
	['dolly-zoom', 'Dolly Zoom', 'Push + zoom sync, background warps dramatically'],
	['tracking', 'Tracking', 'Parallel movement with subject'],
	['pan', 'Pan', 'Camera rotates horizontally left/right'],
	['tilt', 'Tilt', 'Camera rotates vertically up/down'],
	['whip-pan', 'Whip Pan', 'Extremely fast rotation, sharp transition'],
	['crane', 'Crane', 'Vertical lift, cinematic feel'],
	['arc', 'Arc / 360°', 'Circular motion, hero highlight'],
	['pov', 'POV', "Character's perspective"],
])

export const CAMERA_ANGLES = terms([
	['eye', 'Eye-Level', 'Objective, neutral, natural'],
	['low', 'Low Angle', 'Subject appears tall, authoritative, imposing'],
	['high', 'High Angle', 'Subject appears small, vulnerable'],
	['bird', "Bird's Eye", "Absolute objectivity, fate's indifference"],
	['dutch', 'Dutch', 'Tilted, mental instability/chaos'],
])

export const FOCUS_MODES = terms([
	['rack', 'Rack Focus', 'Focus shift between foreground and background'],
	['shallow', 'Shallow DOF', 'Background blurred, subject sharp'],
	['deep', 'Deep Focus', 'All planes in focus'],
])

/**
 * Compares ids exactly and returns an unknown id unchanged, so there is a text to show in any
 * case: `cu` in `SHOT_SIZES` gives `CU`, and `macro` gives `macro`.
 */
const labelIn = (table: FilmTerm[], id: string): string => table.find((term) => term.id === id)?.label ?? id
export const shotTypeLabel = (id: string): string => labelIn(SHOT_SIZES, id)
export const movementLabel = (id: string): string => labelIn(CAMERA_MOVEMENTS, id)

export const TIMES_OF_DAY = ['DAY', 'NIGHT', 'DAWN', 'DUSK', 'UNKNOWN'] as const

/**
 * The type accepts any string as a key and makes the result of a lookup possibly `undefined`. The
 * compiler therefore doesn't notice if a value added to `TIMES_OF_DAY` has no label here.
 */
export const TIME_OF_DAY_LABELS: Partial<Record<string, string>> = {
	DAY: 'Day',
	NIGHT: 'Night',
	DAWN: 'Dawn',
	DUSK: 'Dusk',
	UNKNOWN: '',
}
