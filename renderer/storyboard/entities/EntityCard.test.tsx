// @vitest-environment jsdom
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { LocaleProvider } from '../../core/locale'
import { EntityCard } from './EntityCard'
import type { ProjectEntity } from './projectEntities'

test('why no cover could be made is told until there is one', () => {
	const entity = { id: 'a', name: 'Ann', mentions: [], status: 'failed', lastError: 'Busy' } as unknown as ProjectEntity
	const card = (cover: string | null) => <EntityCard entity={{ ...entity, cover }} onSelect={() => {}} />
	const { rerender } = render(card(null), { wrapper: LocaleProvider })
	expect(screen.getByText('Busy')).toBeTruthy()
	rerender(card('own.png'))
	expect(screen.queryByText('Busy')).toBeNull()
})
