/*
 * Brings reference pictures into Doubao's composer in two steps. `withDoubaoReferences` passes the
 * paths of the written files to `order`, and within that order `attachReferences` puts them into
 * the page one after the other.
 */
import { reason } from '#shared'
import { withReferenceFiles } from '../references'
import { fail } from '../sendOrder'
import type { DoubaoPage, DoubaoTools } from './doubaoPage'

/** Writes the pictures to files that are named "reference.png", "reference-2.png" and so on. */
export const withDoubaoReferences = <Result>(
	images: readonly Uint8Array[],
	order: (paths: string[]) => Promise<Result>,
) =>
	withReferenceFiles(
		images,
		{
			name: (index) => (index === 0 ? 'reference' : `reference-${index + 1}`),
			refusal: reason('doubaoReferenceType'),
		},
		order,
	)

/** How many files are attached to what is being written. */
const countAttached = (_: DoubaoTools) =>
	document.querySelectorAll('[data-testid="attachment_area"] [class*="deleteButton"]').length

export async function attachReferences(page: DoubaoPage, paths: string[]): Promise<void> {
	for (const path of paths) {
		// Counted anew for each file. The second one has to raise the count from 1 to 2, otherwise
		// the first one's delete button would pass for its own.
		const before = await page.run(countAttached)
		await page
			.setFiles(`document.querySelector('input[type="file"]')`, [path])
			.catch(() => fail(page, 'Doubao attach input not found'))
		// The next file has to wait until this one is shown, for up to a minute.
		const isAttached = await page.until(
			60_000,
			(_, before) =>
				document.querySelectorAll('[data-testid="attachment_area"] [class*="deleteButton"]').length > before,
			before,
		)
		if (!isAttached) await fail(page, 'Doubao did not accept the reference image')
	}
}
