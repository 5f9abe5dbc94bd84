/*
 * Shows samples of the kit's tabs, rows, cards, badges and long grid, filled with made-up data.
 * The tabs and the switch don't keep their own values here: each gets its value from state in
 * `Panels` and reports a change back to it. The two groups of tabs have separate state, so a
 * choice in one leaves the other alone.
 */
import { Cloud, Cpu, Palette } from 'lucide-react'
import { useState } from 'react'
import {
	Badge,
	Button,
	Card,
	CardAction,
	CardContent,
	CardHeader,
	CardTitle,
	GridInSight,
	ListRow,
	SideTab,
	SideTabHeading,
	Switch,
	Tab,
	TabList,
	TabPanel,
	Tabs,
} from '..'

/**
 * The texts "1" to "5000". They are unique, so the grid can use each one as its own key. Built
 * once outside the component, the array stays the same object in every render.
 */
const SHOTS = Array.from({ length: 5000 }, (_, index) => String(index + 1))

const Tile = ({ children }: { children: string }) => (
	<span className="flex size-8 items-center justify-center rounded-md bg-[#0b7356] font-semibold text-white text-xs">
		{children}
	</span>
)

export function Panels() {
	// Goes to both `Tabs` and the single `TabPanel`, so that the panel belongs to whichever tab is
	// chosen. Picking "failed" makes it read "Jobs: failed".
	const [tab, setTab] = useState('all')
	// The side tabs have no panel, so this only decides which of them is marked.
	const [page, setPage] = useState('providers')
	// Written by the switch and by a click on its row. The row negates the rendered value, so true
	// becomes false.
	const [isOn, setOn] = useState(true)
	return (
		<>
			<Tabs value={tab} onChange={setTab}>
				<TabList aria-label="Jobs">
					<Tab value="all">All</Tab>
					<Tab value="active">Active</Tab>
					<Tab value="failed">Failed</Tab>
				</TabList>
				<TabPanel value={tab} className="pt-2 text-muted-foreground">
					Jobs: {tab}
				</TabPanel>
			</Tabs>
			<Card>
				<ListRow
					media={<Tile>NA</Tile>}
					title="North Atelier"
					detail="Ready · 6 models · default for text"
					actions={<Switch label="North Atelier" checked={isOn} onChange={setOn} />}
					onClick={() => setOn(!isOn)}
				/>
				<ListRow media={<Tile>HM</Tile>} title="Harbour Models" detail="Off" actions={<Badge>Local</Badge>} />
			</Card>
			<Card>
				<CardHeader>
					<CardTitle>Waiting for browser approval</CardTitle>
					<span className="text-muted-foreground">Only confirm if the code matches.</span>
					<CardAction>
						<code className="font-mono font-semibold text-base">7F3A-91CE</code>
					</CardAction>
				</CardHeader>
				<CardContent>
					<Button>Reopen browser</Button>
				</CardContent>
			</Card>
			<div className="flex flex-wrap gap-2">
				<Badge>Plain</Badge>
				<Badge tone="neutral">Neutral</Badge>
				<Badge tone="primary">Primary</Badge>
				<Badge tone="success">Completed</Badge>
				<Badge tone="warning">Queued</Badge>
				<Badge tone="info">Beta</Badge>
				<Badge tone="danger">Failed</Badge>
			</div>
			<Tabs value={page} onChange={setPage} orientation="vertical" className="w-48 rounded-lg bg-sidebar p-2.5">
				<TabList aria-label="Settings">
					<SideTabHeading>AI</SideTabHeading>
					<SideTab value="providers" icon={<Cpu />} label="Providers" />
					<SideTabHeading>Workspace</SideTabHeading>
					<SideTab value="cloud" icon={<Cloud />} label="Cloud storage" />
					<SideTab value="appearance" icon={<Palette />} label="Appearance" />
				</TabList>
			</Tabs>
			<GridInSight
				label="5,000 shots"
				items={SHOTS}
				keyOf={(shot) => shot}
				minColumnWidth={72}
				rowHeight={() => 40}
				gap={8}
				className="h-40"
			>
				{(shot) => <div className="grid h-full place-items-center rounded-md bg-muted tabular-nums">{shot}</div>}
			</GridInSight>
		</>
	)
}
