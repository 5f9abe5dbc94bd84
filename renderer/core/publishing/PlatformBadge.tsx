/*
 * Shows a platform as a small round badge: one character on the platform's colour. The badge is
 * hidden from screen readers, so it tells them nothing about the platform.
 */
import type { PublishPlatform } from '#shared'

const MARKS: Record<PublishPlatform, { mark: string; color: string }> = {
	douyin: { mark: '抖', color: '#111111' },
	bilibili: { mark: '哔', color: '#fb7299' },
	rednote: { mark: '红', color: '#ff2442' },
}

export const PlatformBadge = ({ platform }: { platform: PublishPlatform }) => {
	// A platform that has no entry at run time gets a grey dot.
	const { mark, color } = MARKS[platform] ?? { mark: '●', color: '#6b7280' }
	return (
		<span
			aria-hidden
			style={{ backgroundColor: color }}
			className="grid size-[18px] shrink-0 place-items-center rounded-full font-medium text-[10px] text-white"
		>
			{mark}
		</span>
	)
}
