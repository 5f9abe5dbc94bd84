import {
	AudioLines,
	Box,
	CheckCircle2,
	Cpu,
	Database,
	FileText,
	Globe,
	Image,
	Lock,
	type LucideIcon,
	Music,
	Scissors,
	Scroll,
	Shapes,
	ShieldCheck,
	Sparkles,
	Video,
} from 'lucide-react'
import type { CanvasNode } from '#shared'

const ICONS: Record<string, LucideIcon> = {
	ShieldCheck,
	Database,
	Sparkles,
	Cpu,
	Globe,
	Lock,
	CheckCircle2,
	FileText,
	Box,
	Image,
	Video,
	AudioLines,
	Music,
	Scissors,
	Scroll,
}

/** An icon that plugins can name. */
export const iconByName = (name = ''): LucideIcon | undefined => (Object.hasOwn(ICONS, name) ? ICONS[name] : undefined)

export const nodeIcon = ({ icon }: CanvasNode): LucideIcon => iconByName(icon) ?? Shapes
