/*
 * Shows an entity's named notes as rows that can be renamed, changed or removed, with a form below
 * for adding one. The attributes come in as a prop, and each edit goes out through `editEntity` as
 * a function from the known attributes to the new ones. A row keeps the name being typed to itself
 * and hands it over only when the focus leaves the row or the row goes away. The order of the
 * object's keys is the order of the rows, which is why a renamed property appears last.
 */
import { X } from 'lucide-react'
import { type FormEvent, useEffect, useRef, useState } from 'react'
import { type TextKey, useLocale } from '../../core/locale'
import { Button, ErrorLine, IconButton, Input } from '../../ui'
import { DraftText } from '../editors/DraftText'
import { CLICK_MS } from '../editors/useDraft'
import type { ProjectEntity } from './projectEntities'
import { editEntity } from './storedEntities'

type Attributes = ProjectEntity['attributes']

/** Renames a property, which moves it to the end. Changes nothing if the new name is empty or taken. */
export function renameProperty(attributes: Attributes, from: string, typed: string): Attributes {
	// Refusals return the very object that came in. A property's own name counts as taken, so
	// renaming `age` to ` age ` leaves it where it is. The check for `from` matters because a row
	// can ask for the same rename twice, or ask after its property was deleted.
	const name = typed.trim()
	if (!name || Object.hasOwn(attributes, name) || !Object.hasOwn(attributes, from)) return attributes
	return { ...withoutProperty(attributes, from), [name]: attributes[from]! }
}

function withoutProperty(attributes: Attributes, name: string): Attributes {
	// The rest pattern makes a new object, so the attributes passed in are not altered.
	const { [name]: _removed, ...others } = attributes
	return others
}

/** Edits the user's notes about an entity, each of which has a name. */
export function EntityPropertiesEditor({ entity: { id, attributes } }: { entity: ProjectEntity }) {
	const { t } = useLocale()
	// The edit is worked out from the attributes that `editEntity` passes in, not from those drawn
	// on the screen. For the same reason a changed value is dropped if its name is no longer
	// there, instead of bringing the property back. Only removal passes `said`.
	const change = (change: (attributes: Attributes) => Attributes, said?: TextKey) =>
		editEntity(id, (entity) => ({ attributes: change(entity.attributes) }), said)
	return (
		<section className="space-y-1.5">
			<h3 className="font-medium text-muted-foreground text-xs">{t('assets.properties')}</h3>
			{Object.entries(attributes).map(([name, value]) => (
				<PropertyRow
					key={name}
					name={name}
					value={value}
					onRename={(typed) => change((known) => renameProperty(known, name, typed))}
					onChange={(typed) => change((known) => (Object.hasOwn(known, name) ? { ...known, [name]: typed } : known))}
					onRemove={() => change((known) => withoutProperty(known, name), 'assets.propertyDeleted')}
				/>
			))}
			<AddPropertyForm
				existing={attributes}
				onAdd={(name, value) => change((known) => ({ ...known, [name]: value }))}
			/>
		</section>
	)
}

interface PropertyRowProps {
	name: string
	value: string
	onRename(typed: string): void
	onChange(typed: string): void
	onRemove(): void
}

function PropertyRow({ name, value, onRename, onChange, onRemove }: PropertyRowProps) {
	const { t } = useLocale()
	// What is in the name field. It may be empty or taken while the user types, since nothing is
	// stored until `rename` runs.
	const [typed, setTyped] = useState(name)
	// Holds the newest rename, for the timer and the unmount cleanup. Both run later than the
	// render that set them up, and would otherwise see an old `typed`.
	const rename = useRef(() => {})
	// Has no dependency list on purpose: it runs after every render, so that the ref keeps up with
	// `typed`, `name` and `onRename`.
	useEffect(() => {
		rename.current = () => {
			if (typed !== name) onRename(typed)
			// Puts the stored name back in the field, which matters if the rename was refused. If
			// it succeeded, the row's key changes and a new row takes its place.
			setTyped(name)
		}
	})
	// Saves a name that is still being typed when the row goes away, for example because the
	// editor closes. The empty list makes this run on unmount alone. After a rename or a deletion
	// it may call `onRename` once more, which does nothing because the old name is gone.
	useEffect(() => () => rename.current(), [])
	return (
		// biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out as a row
		<div
			role="group"
			aria-label={name}
			className="flex items-center gap-1"
			onBlur={({ currentTarget, relatedTarget }) => {
				// Renaming moves the row to the end. The delay keeps a button that is being pressed in its place.
				if (!currentTarget.contains(relatedTarget)) setTimeout(() => rename.current(), CLICK_MS)
			}}
		>
			<Input
				aria-label={t('assets.propertyName')}
				value={typed}
				onChange={({ target }) => setTyped(target.value)}
				className="w-32"
			/>
			<DraftText
				aria-label={t('assets.propertyValue')}
				placeholder={t('assets.propertyValue')}
				stored={value}
				tidy={asTyped}
				onSave={onChange}
				className="min-w-0 flex-1"
			/>
			<IconButton size="sm" label={t('assets.deleteProperty')} onClick={onRemove}>
				<X />
			</IconButton>
		</div>
	)
}

/**
 * Leaves the value as it was typed, with its spaces. It stands outside the component so that it is
 * the same function on each render.
 */
const asTyped = (text: string): string => text

interface AddPropertyFormProps {
	existing: Attributes
	onAdd(name: string, value: string): void
}

function AddPropertyForm({ existing, onAdd }: AddPropertyFormProps) {
	const { t } = useLocale()
	// Undefined while the form is closed. An object with two empty strings means that it is open
	// and blank.
	const [typed, setTyped] = useState<{ name: string; value: string }>()
	const [complaint, setComplaint] = useState<TextKey>()
	const close = () => {
		setTyped(undefined)
		setComplaint(undefined)
	}
	if (!typed) {
		return (
			<Button size="sm" look="quiet" onClick={() => setTyped({ name: '', value: '' })}>
				{t('assets.addProperty')}
			</Button>
		)
	}
	// A complaint leaves the form open with what was typed. Names are compared after trimming but
	// with their case, so ` age ` clashes with `age`, and `Age` does not. The value is passed on
	// untrimmed and may be empty.
	const submit = (event: FormEvent) => {
		event.preventDefault()
		const name = typed.name.trim()
		if (!name) return setComplaint('assets.nameMissing')
		if (Object.hasOwn(existing, name)) return setComplaint('assets.nameTaken')
		onAdd(name, typed.value)
		close()
	}
	// Escape closes the form and discards the input, except during composition, where the key
	// belongs to the input method.
	return (
		<form
			data-takes-escape
			onSubmit={submit}
			onKeyDown={({ key, nativeEvent }) => key === 'Escape' && !nativeEvent.isComposing && close()}
			className="space-y-1"
		>
			<div className="flex items-center gap-1">
				<Input
					autoFocus
					aria-label={t('assets.propertyName')}
					placeholder={t('assets.propertyName')}
					value={typed.name}
					onChange={({ target }) => setTyped({ ...typed, name: target.value })}
					className="w-32"
				/>
				<Input
					aria-label={t('assets.propertyValue')}
					placeholder={t('assets.propertyValue')}
					value={typed.value}
					onChange={({ target }) => setTyped({ ...typed, value: target.value })}
					className="min-w-0 flex-1"
				/>
				<Button type="submit" size="sm" look="primary">
					{t('assets.add')}
				</Button>
				<IconButton size="sm" label={t('common.cancel')} onClick={close}>
					<X />
				</IconButton>
			</div>
			{complaint && <ErrorLine className="text-xs">{t(complaint)}</ErrorLine>}
		</form>
	)
}
