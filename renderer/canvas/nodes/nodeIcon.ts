/*
 * Turns the icon name that a node carries into a Lucide component. Names are looked up in one
 * fixed table, and `Shapes` stands in for a missing or unknown name.
 */
import {
	AudioLines,
	Box,
	CheckCircle2,
	Cpu,
	Database,
	Diamond,
	FileText,
	Flag,
	Globe,
	Group,
	Image,
	LayoutGrid,
	Lock,
	type LucideIcon,
	Music,
	Palette,
	Play,
	Scissors,
	Scroll,
	Send,
	Shapes,
	ShieldCheck,
	Sparkles,
	StickyNote,
	UploadCloud,
	Video,
} from 'lucide-react'
import type { CanvasNode } from '#shared'

/**
 * The shorthand keys are the import names, so a name has to match exactly: `Lock` is found, `lock`
 * is not.
 */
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
	// More icons of built-in node types.
	Diamond,
	Flag,
	Group,
	LayoutGrid,
	Palette,
	Play,
	Send,
	StickyNote,
	UploadCloud,
}

/** An icon that plugins can name. */
export const iconByName = (name = ''): LucideIcon | undefined => (Object.hasOwn(ICONS, name) ? ICONS[name] : undefined)

export const nodeIcon = ({ icon }: CanvasNode): LucideIcon => iconByName(icon) ?? Shapes
