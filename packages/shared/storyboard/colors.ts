/** The colours of the storyboard, which come from the theme. */
export const STORY_COLORS = {
	'fg-0': 'var(--foreground)',
	'fg-1': 'var(--foreground)',
	'fg-2': 'var(--muted-foreground)',
	accent: 'var(--primary)',
	cyan: 'var(--chart-2)',
	violet: 'var(--chart-1)',
	lime: 'var(--chart-4)',
	pink: 'var(--chart-5)',
	gold: 'var(--chart-3)',
	ok: 'var(--success)',
	warn: 'var(--warning)',
} as const
export type StoryColor = keyof typeof STORY_COLORS
