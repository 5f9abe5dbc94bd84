/*
 * Supplies the fixed part of a reference-sheet prompt, together with the picture size that goes
 * with its layout. `composeSheetPrompt` appends the text for the entity's category straight to the
 * description, or to the name if there is none, and `buildAssetGenRequest` takes the size from the
 * same entry, so text and size have to describe one layout. Each heading is a constant built into
 * its text, which keeps the test for a finished prompt in step with what is appended.
 */
import type { EntityCategory } from './projectEntities'

/*
 * These texts follow an entity's description in the prompt for its reference sheet. They say which views the sheet has
 * and in which order, and what would make it useless as a reference for other pictures. `composeSheetPrompt` recognises
 * a description that is already such a prompt by the heading with which each text begins.
 */

const CHARACTER_HEADING = 'High-quality professional character reference sheet'
const SCENE_HEADING = 'High-quality professional scene reference sheet'
const PROP_HEADING = 'High-quality realistic prop multi-angle display'
/**
 * Matched case-sensitively and anywhere in the description, whatever the entity's category. If a
 * heading is missing here, or is reworded while stored descriptions hold the old wording, the
 * scaffold is appended to a prompt that already has one. A description can be such a prompt
 * because `landInEntity` stores a cover's prompt where no description exists.
 */
export const SCAFFOLD_HEADINGS = [CHARACTER_HEADING, SCENE_HEADING, PROP_HEADING]

/**
 * The four views share a width of 1536 pixels, about 384 for each, so a further view would narrow
 * them all.
 */
const CHARACTER_SHEET_SCAFFOLD = `${CHARACTER_HEADING}, horizontal composition, pure white background, neutral and flat studio light; four views of one and the same character in a single horizontal row, from left to right: (1) front upper-body close-up, (2) full body from the front, centred, (3) full body from the left side, (4) full body from the back; all four views present, none left out, in exactly this order; soft light from the front and side, clear silhouette, natural skin tone, recognisable face and clothing, level camera, full body uncropped from head to shoes; no props, no weapons, no food, no drinks, nothing held, both hands empty; no complex action, no exaggerated expression, no covered face, no environment, no other characters, no text, no watermark, no labels, no interface elements, no heavy stylisation; the same face, the same hairstyle, the same body type and the same clothing in every view, all figures at the same scale with their feet on one line`

/**
 * View 1 is the anchor: views 2 and 3 take their angles from its centre line, and the closing
 * words place walls and objects in the other views by it. Whoever renumbers or moves it has to
 * change those references too.
 */
const SCENE_SHEET_SCAFFOLD = `${SCENE_HEADING}, horizontal composition, a clean 2x2 grid in which each cell is an independent 16:9 horizontal image, four wide views of one and the same scene; view 1: wide shot from the front centre line, facing the central axis of the scene, strictly centred, showing both the top and the bottom of the space, with the greatest spatial depth and a deep depth of field; view 2: wide shot from 45 degrees to the front left of the centre line of view 1, aimed at the core of the scene; view 3: wide shot from 45 degrees to the front right of the centre line of view 1, aimed at the core of the scene; view 4: wide shot from the deepest interior point of the space, looking straight out; each cell is complete in itself and filled to its edges; view 1 stands at the top left, view 2 at the top right, view 3 at the bottom left, view 4 at the bottom right; the four cells show clearly different camera positions and are never near copies of each other, while the place, the time, the weather, the light source, the spatial structure and the art style stay the same in all of them; clear image, rich detail, natural light, photographic quality; the location is empty: no person and no trace of one, no crowds, no silhouettes, no faces, no hands, no feet, no people in reflections, in mirrors or on screens; no story events; no change of the architecture, the proportions, the positions of things, the materials, the colours, the weather, the time of day or the direction of the light from one view to the next; no tilted horizon, no exaggerated perspective, no wide-angle distortion, no fisheye distortion, no oblique angles, no extreme high angles, no extreme low angles; no blur, no shallow depth of field; no text, no watermarks, no signatures, no borders, no labels, no interface elements, no clutter; the front view is centred and symmetric, its vertical lines upright and its horizon level, so that walls, doors, windows and large objects can be found again in the three other views at the places where the first one shows them`

/**
 * Six views in three columns and two rows give square cells of 512x512 on the 1536x1024 canvas.
 */
const PROP_SHEET_SCAFFOLD = `${PROP_HEADING}, horizontal composition, a clean 2x3 grid that shows one object from six orthographic angles: front, back, left, right, straight down from above, straight up from below; pure white background, professional product photography in a studio, even and soft light; every view shows the same item with the same material, the same colour, the same proportions and the same structure; the look of a long telephoto or tilt-shift lens, parallel edges stay parallel, close to an orthographic projection; each view is straight and centred in its cell, as if shot from a calibrated tripod, without tilt, without rotation, without distortion; no people, no characters, no crowds, no silhouettes, no hands, no feet, no faces; no scenes, no architecture, no landscapes, no other props; no text, no watermarks, no logos, no interface elements, no narrative events; the body of the object is clear and sharp down to its surface and its joints, its silhouette is complete and touches no edge of the cell, and all six views are drawn at the same scale, so that a part seen in one of them can be recognised in the others`

interface Sheet {
	scaffold: string
	/**
	 * Width by height in pixels. It applies even when the user has written the prompt, in which
	 * case the scaffold goes unused.
	 */
	size: string
}

/**
 * Shared by three categories, so wording that suits only one kind of object would also reach the
 * others.
 */
const PROP_SHEET: Sheet = { scaffold: PROP_SHEET_SCAFFOLD, size: '1536x1024' }

/**
 * `sheetOf` falls back to the `prop` entry for a category that has none here. The scene size is
 * 16:9, so each cell of its 2x2 grid is 768x432 and has the 16:9 shape that the text demands.
 */
export const SHEET_SCAFFOLDS: Record<EntityCategory, Sheet> = {
	character: { scaffold: CHARACTER_SHEET_SCAFFOLD, size: '1536x1024' },
	scene: { scaffold: SCENE_SHEET_SCAFFOLD, size: '1536x864' },
	prop: PROP_SHEET,
	costume: PROP_SHEET,
	weapon: PROP_SHEET,
}
