import * as z from 'zod'

/** The options of all stand-ins for vendors that make films. */
export interface FilmVendorOptions {
	/** The key that the vendor accepts. */
	apiKey: string
	/** How many polls are answered with “still running”. */
	runningPolls?: number
	video?: Uint8Array
	/** Models that the vendor has switched off. */
	retired?: string[]
}

export const FILM = new Uint8Array([0, 1, 2])

export const PictureUrl = z.string().regex(/^(https?:\/\/|data:image\/(png|jpeg|webp);base64,.)/)
/** The vendors accept films only by their address. */
export const FilmUrl = z.url({ protocol: /^https?$/ })
const SoundUrl = z.string().regex(/^(https?:\/\/|data:audio\/\w+;base64,.)/)

const part = <Medium extends string>(medium: Medium, url: z.ZodType<string>, roles: string[]) =>
	z.strictObject({
		type: z.literal(`${medium}_url`),
		[`${medium}_url`]: z.strictObject({ url }),
		role: z.enum(roles),
	})

/** The prompt and the media of an order for a film, in the form that Seedance and MiniMax accept. */
export const Content = z.array(
	z.union([
		z.strictObject({ type: z.literal('text'), text: z.string().min(1) }),
		part('image', PictureUrl, ['first_frame', 'last_frame', 'reference_image']),
		part('video', FilmUrl, ['reference_video']),
		part('audio', SoundUrl, ['reference_audio']),
	]),
)

/** Counts the parts of each role. */
export function countRoles(content: z.output<typeof Content>) {
	const roles = content.map((item) => ('role' in item ? String(item.role) : item.type))
	const count = (role: string) => roles.filter((other) => other === role).length
	const [texts, first, last] = [count('text'), count('first_frame'), count('last_frame')]
	const [images, videos, audios] = [count('reference_image'), count('reference_video'), count('reference_audio')]
	return { texts, first, last, images, videos, audios, references: images + videos + audios }
}

/** The error if the roles can't be used together with any model. */
export function complaintAboutRoles({ first, last, references }: ReturnType<typeof countRoles>): string | undefined {
	if (first > 1 || last > first) return 'last_frame needs exactly one first_frame'
	return first && references ? 'first/last frame content cannot be mixed with reference media content' : undefined
}
