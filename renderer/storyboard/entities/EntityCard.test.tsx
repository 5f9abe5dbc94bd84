// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { openProject } from '../openProject'
import { type PlacedPicture, readPlaced } from '../placedPictures'
import { EntityCard } from './EntityCard'
import type { ProjectEntity } from './projectEntities'

// A failed picture leaves its reason on the card, and a cover makes it disappear although the
// failure is still on record.
test('why no cover could be made is told until there is one', async () => {
	const refused = { entityId: 'a', status: 'failed', error: 'Busy' } as PlacedPicture
	// Both failures belong to the same entity, and the one listed first is expected to show.
	answerPages({ jobs: { listPlacedPictures: () => [refused, { ...refused, error: 'Older' }] } })
	// Has to finish before the first render, because `getByText` looks at once and doesn't wait.
	await readPlaced(openProject())
	const entity = { id: 'a', name: 'Ann', mentions: [], status: 'pending' } as unknown as ProjectEntity
	// Only `cover` differs between the two renders.
	const card = (cover: string | null) => <EntityCard entity={{ ...entity, cover }} onSelect={() => {}} />
	const { rerender } = render(card(null), { wrapper: LocaleProvider })
	expect(screen.getByText('Busy')).toBeTruthy()
	rerender(card('own.png'))
	expect(screen.queryByText('Busy')).toBeNull()
})
