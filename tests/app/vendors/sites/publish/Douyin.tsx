/*
 * Renders a film form whose posting can be interrupted by a question. `publish` decides whether to
 * refuse, to post at once or to ask first, and the question's button calls `post` itself. `step`
 * chooses between the form, a loading text and the question.
 */
import { useState } from 'react'
import { Editor } from './Editor'
import { ask, type SiteState, upload } from './site'

const EDITOR = 'zone-container editor-kit-container editor editor-comp-publish'

/** The form accepts a post while the film is still being uploaded, and closes after the upload. */
export function Douyin({ refuses, question, isSlow, isOverForm }: SiteState) {
	// Holds the running upload instead of its id, so the form opens as soon as a file is chosen.
	const [video, setVideo] = useState<Promise<number>>()
	const [title, setTitle] = useState('')
	const [text, setText] = useState('')
	const [isChoosing, setChoosing] = useState(false)
	const [cover, setCover] = useState<File>()
	const [isTold, setTold] = useState(false)
	const [step, setStep] = useState<'form' | 'loading' | 'question'>('form')

	const publish = async () => {
		// A refusal wins over a question, and nothing is sent.
		if (refuses) return setTold(true)
		if (!question) return await post()
		// `step` stays `form` for these 5 seconds, so the fields remain usable. This case also
		// wins over `isSlow`.
		if (isOverForm) return setTimeout(() => setStep('question'), 5_000)
		// Only the address changes. The page isn't loaded again, so the film and the texts
		// survive.
		if (isSlow) history.pushState({}, '', '/creator-micro/verify')
		setStep('loading')
		setTimeout(() => setStep('question'), isSlow ? 25_000 : 0)
	}
	const post = async () => {
		// Waits here for the film if it is still being uploaded, and only then uploads the cover,
		// if one was chosen.
		await ask('/posts', { title, text, files: [await video], cover: cover && (await upload(cover)) })
		history.pushState({}, '', '/creator-micro/content/manage')
		// Without a film the component shows the file input again.
		setVideo(undefined)
		setStep('form')
	}
	if (step === 'loading') return <p>加载中</p>
	const dialog = step === 'question' && (
		<p>
			{question}
			<button type="button" id="confirm" onClick={post}>
				确认
			</button>
		</p>
	)
	if (dialog && !isOverForm) return dialog
	if (!video)
		return (
			<input
				type="file"
				accept="video/*"
				onChange={({ target }) => target.files?.[0] && setVideo(upload(target.files[0]))}
			/>
		)
	return (
		<>
			<input
				placeholder="填写作品标题，为作品获得更多流量"
				maxLength={30}
				value={title}
				onChange={(event) => setTitle(event.target.value)}
			/>
			<Editor className={EDITOR} onText={setText} />
			<div className="content-upload-new">
				<div>
					<div>
						<button type="button" onClick={() => setChoosing(true)}>
							选择封面
						</button>
					</div>
				</div>
			</div>
			{isChoosing && (
				<>
					<input
						type="file"
						className="semi-upload-hidden-input"
						onChange={({ target }) => setCover(target.files?.[0])}
					/>
					<button
						type="button"
						className="semi-button semi-button-primary semi-button-light"
						onClick={() => setChoosing(false)}
					>
						完成
					</button>
				</>
			)}
			<button type="button" disabled={!title} onClick={publish}>
				发布
			</button>
			{isTold && <p>作品含有违规内容</p>}
			{dialog}
		</>
	)
}
