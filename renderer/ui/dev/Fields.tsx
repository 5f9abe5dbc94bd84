/*
 * Lays out samples of the form controls. The text fields keep their own text, while the selects,
 * the slider, the switch and the colour well are fed from state here and write back to it.
 */
import { Eye, Search } from 'lucide-react'
import { useState } from 'react'
import { Checkbox, ColorWell, Combobox, Field, IconButton, Input, Select, Slider, Switch, TextArea } from '..'

/**
 * The value is the label in lower case, so `Aurora 4` gets `aurora 4`. The initial `model` below
 * must be spelt that way to match an option.
 */
const models = ['Aurora 4', 'Basalt Pro', 'Cirrus 3', 'Delta Sketch'].map((label) => ({
	value: label.toLowerCase(),
	label,
}))
const languages = [
	{ value: '', label: 'As the system' },
	{ value: 'zh-CN', label: '简体中文' },
	{ value: 'en-US', label: 'English (US)', hint: 'beta' },
]

export function Fields() {
	// Shared by the switch and the checkboxes, so the switch and "Keep the originals" move
	// together. "All" stays mixed whatever is clicked, because its `checked` is fixed.
	const [isOn, setOn] = useState(true)
	const [volume, setVolume] = useState(60)
	// Starts as `undefined`, so that the placeholder shows until a language is picked.
	const [language, setLanguage] = useState<string>()
	const [model, setModel] = useState('aurora 4')
	const [color, setColor] = useState('#8b5cf6')
	return (
		<>
			<Input aria-label="Search" icon={<Search />} placeholder="Search 262 services" />
			<Input
				aria-label="API key"
				type="password"
				defaultValue="0123456789abcdef"
				action={
					<IconButton label="Show" size="sm">
						<Eye />
					</IconButton>
				}
			/>
			<Input aria-label="Host" aria-invalid defaultValue="not a host" />
			<TextArea aria-label="Prompt" placeholder="Describe the picture" />
			<div className="grid grid-cols-2 gap-3">
				<Select
					label="Language"
					placeholder="Pick a language"
					value={language}
					options={languages}
					onChange={setLanguage}
				/>
				<Combobox
					label="Model"
					value={model}
					options={models}
					onChange={setModel}
					emptyText="No such model"
					allowOther
				/>
			</div>
			<Slider label="Volume" value={volume} onChange={setVolume} />
			<Field inline label="Save by itself" note="Every change reaches the disk within a second">
				<Switch checked={isOn} onChange={setOn} />
			</Field>
			<div className="flex gap-5">
				<Checkbox checked={isOn} onChange={setOn}>
					Keep the originals
				</Checkbox>
				<Checkbox checked="mixed" onChange={setOn}>
					All
				</Checkbox>
				<Checkbox checked={false} disabled onChange={setOn}>
					Upload
				</Checkbox>
				<ColorWell label="Colour" color={color} start={color} onPreview={setColor} onPick={setColor} />
			</div>
		</>
	)
}
