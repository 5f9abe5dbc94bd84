import { icons } from 'lucide-react'

/** Any icon of the set by its name. All of them are one large file: import this only where one is named. */
export default function SetIcon({ name }: { name: string }) {
	const Icon = Object.hasOwn(icons, name) ? icons[name as keyof typeof icons] : undefined
	return Icon ? <Icon /> : <span className="size-4" />
}
