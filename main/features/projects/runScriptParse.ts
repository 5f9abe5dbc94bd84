import { extractDocumentText } from '../documents/extractDocumentText'
import { runSyncJob } from '../jobs/syncJob'
import { parseScript } from '../scripts/parseScript'
import type { ScriptParseRequest } from '../scripts/requests'
import { newScriptId } from '../scripts/store'
import { chooseTextModel } from '../scripts/textModel'
import { keepScript } from './keepScript'

const RESULT_WRITE_MS = 3000

/** Makes a new script of a screenplay, as a job that its caller waits for. One that fails leaves the last script be. */
export async function runScriptParse({ jobId: askedId, ...request }: ScriptParseRequest) {
	const scriptId = newScriptId()
	const options = { jobId: askedId, nodeId: request.nodeId, minResultWriteMs: RESULT_WRITE_MS }
	const { jobId } = await runSyncJob('script_parse', request, options, async (report, signal) => {
		const { text: rawText } = await extractDocumentText(request, { signal })
		const result = await parseScript(rawText, {
			...(await chooseTextModel(request)),
			signal,
			onProgress: (progress, soFar) => report({ progress, result: { ...soFar } }),
		})
		signal.throwIfAborted()
		return (await keepScript({ id: scriptId, rawText, result, append: request.append })).result.scenes
	})
	return { jobId, scriptId }
}
