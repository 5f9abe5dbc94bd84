/*
 * Renders a film form that opens in stages. The handler on the entrance element uploads the film,
 * and its id brings up the fields. The submit button only opens the declaration, and the button
 * below that calls `publish`, which posts the collected state and leaves the page. Nothing is sent
 * until the declaration, the checkbox and the cover are all set.
 */
import { useEffect, useRef, useState } from 'react'
import { ask, type SiteState, upload } from './site'

/** The form appears only after the film was uploaded. Posting also needs a declaration at its end. */
export function Bilibili({ refuses }: SiteState) {
	// The film comes in through the object that is attached to this element. The file input inside
	// has no handler, so choosing a file there changes nothing.
	const entrance = useRef<HTMLDivElement & { __vue__?: object }>(null)
	// React doesn't track what is typed here, so `publish` reads the text from the DOM.
	const editor = useRef<HTMLDivElement>(null)
	const [video, setVideo] = useState<number>()
	const [title, setTitle] = useState('')
	// The form starts with a tag of its own, which is posted too unless its close button is
	// pressed.
	const [tags, setTags] = useState(['猜你喜欢'])
	const [newTag, setNewTag] = useState('')
	const [isSelfMade, setSelfMade] = useState(false)
	const [isChoosing, setChoosing] = useState(false)
	const [cover, setCover] = useState<File | 'recommended'>()
	// Goes from undefined to `declaration`, `options` and then the chosen text. Another click on
	// the select goes back to `options`, and `publish` does nothing until the option is picked
	// again.
	const [asksFor, setAsksFor] = useState<'declaration' | 'options' | '内容无需标注'>()

	// The ref is only filled once the element is mounted, so the handler is attached in an effect.
	// It takes a list of files and uploads the first, so the list must not be empty.
	useEffect(() => {
		const handleChange = async ([file]: File[]) => setVideo(await upload(file!))
		entrance.current!.__vue__ = { handleChange }
	}, [])
	const publish = async () => {
		// Returns without any message, so a click with something missing looks as if nothing
		// happened.
		if (refuses || asksFor !== '内容无需标注' || !isSelfMade || !cover) return
		// Each child element is one line: two paragraphs `a` and `b` become `a\nb`.
		const text = Array.from(editor.current!.children, (line) => line.textContent).join('\n')
		// A recommended cover has no file to upload. Its id stays undefined, and JSON leaves the
		// field out.
		const coverId = cover === 'recommended' ? undefined : await upload(cover)
		await ask('/posts', { title, text, tags, files: [video], cover: coverId })
		// Loads a new page, so it has to wait until the post is answered.
		location.assign('/platform/upload-manager/article')
	}

	return (
		<>
			<div className="video-entrance" ref={entrance}>
				<input type="file" />
			</div>
			{video !== undefined && (
				<>
					<span>上传完成</span>
					<input type="text" maxLength={80} value={title} onChange={(event) => setTitle(event.target.value)} />
					<div className="ql-editor" contentEditable suppressContentEditableWarning ref={editor} />
					<div className="original-input-wrp">
						<input type="checkbox" checked={isSelfMade} onChange={() => setSelfMade(!isSelfMade)} />
					</div>
					<div className="tag-pre-wrp">
						{tags.map((tag) => (
							<div key={tag} className="label-item-v2-container">
								{tag}
								<button
									type="button"
									className="label-item-v2-close"
									onClick={() => setTags((all) => all.filter((other) => other !== tag))}
								/>
							</div>
						))}
					</div>
					<input
						placeholder="按回车键Enter创建标签"
						value={newTag}
						onChange={(event) => setNewTag(event.target.value)}
						onKeyDown={({ keyCode }) => keyCode === 13 && setTags([...tags, newTag])}
					/>
					<div className="cover-main">
						<button type="button" onClick={() => setChoosing(true)}>
							<span>添加封面</span>
						</button>
					</div>
					{isChoosing && (
						<>
							<button type="button" className="tab">
								上传封面
							</button>
							<input
								type="file"
								accept="image/png, image/jpeg"
								onChange={({ target }) => setCover(target.files?.[0])}
							/>
							{/* biome-ignore lint/a11y: as on the real site */}
							<div className="img-item-box img-item-cover" onClick={() => setCover('recommended')} />
							<div className="cover-select-footer-pick">
								<button type="button" onClick={() => setChoosing(false)}>
									<span>完成</span>
								</button>
							</div>
						</>
					)}
					{/* biome-ignore lint/a11y: as on the real site */}
					<span className="submit-add" onClick={() => setAsksFor('declaration')}>
						立即投稿
					</span>
				</>
			)}
			{asksFor && (
				<div>
					<div className="statement-content">
						<div className="bcc-select-list-wrap" />
						{/* biome-ignore lint/a11y: as on the real site */}
						<div className="bcc-select-input-wrap" onClick={() => setAsksFor('options')}>
							请选择
						</div>
						{asksFor === 'options' && (
							/* biome-ignore lint/a11y: as on the real site */
							<li className="bcc-option" onClick={() => setAsksFor('内容无需标注')}>
								内容无需标注
							</li>
						)}
					</div>
					<button type="button" onClick={publish}>
						确认
					</button>
				</div>
			)}
		</>
	)
}
