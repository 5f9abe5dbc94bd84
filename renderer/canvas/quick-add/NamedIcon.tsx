import { icons } from 'lucide-react'

/** Any icon of the icon set, by its name. The set is one large file, so load this module only when needed. */
export default function NamedIcon({ name }: { name: string }) {
	const Icon = Object.hasOwn(icons, name) ? icons[name as keyof typeof icons] : undefined
	return Icon ? <Icon /> : <span className="size-4" />
}
