/*
 * Renders a form that opens once files are chosen and posts their ids with a title and a text.
 * `take` moves it from the file input to the fields, and `publish` does nothing until the loading
 * is over.
 */
import { useState } from 'react'
import { Editor } from './Editor'
import { ask, type SiteState, upload } from './site'

/** The first tab is for films and the second for pictures. The button is off while pictures are being uploaded. */
export function Rednote({ refuses }: SiteState) {
	const [hasTab, setTab] = useState(false)
	// Undefined shows the file input. An empty list already shows the fields, while the ids are
	// still to come.
	const [pictures, setPictures] = useState<number[]>()
	const [isLoading, setLoading] = useState(false)
	const [title, setTitle] = useState('')
	const [text, setText] = useState('')

	const take = async (files: FileList | null) => {
		setPictures([])
		setLoading(true)
		// The ids keep the order of the files, whichever upload ends first.
		setPictures(await Promise.all(Array.from(files ?? [], upload)))
		// The button stays off for another 20 seconds after the last upload.
		setTimeout(() => setLoading(false), 20_000)
	}
	const publish = async () => {
		// `aria-disabled` doesn't stop clicks, so the loading has to be checked here.
		if (refuses || isLoading) return
		await ask('/posts', { title, text, files: pictures })
		history.pushState({}, '', '/publish/success')
	}
	return (
		<>
			{['上传视频', '上传图文'].map((label) => (
				// biome-ignore lint/a11y: as on the real site
				<span key={label} className="title" onClick={() => setTab(label === '上传图文')}>
					{label}
				</span>
			))}
			{!pictures && <input type="file" multiple={hasTab} onChange={({ target }) => void take(target.files)} />}
			{pictures && (
				<>
					<input type="text" maxLength={20} value={title} onChange={(event) => setTitle(event.target.value)} />
					<Editor className="tiptap" onText={setText} />
					<button type="button" aria-disabled={isLoading} onClick={publish}>
						发布
					</button>
				</>
			)}
		</>
	)
}
