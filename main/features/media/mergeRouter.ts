/*
 * Offers two calls: one returns what the ffmpeg probe finds, the other validates a merge request
 * with the job fields and runs it as a media job.
 */
import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { probeFfmpeg } from './ffmpegAvailability'
import { GridMergeRequest, runGridMerge } from './gridMerge'
import { MEDIA_JOB_FIELDS, runMediaJob } from './runMediaJob'

export const mergeRouter = {
	available: invokeProcedure(() => probeFfmpeg()),
	gridMerge: validatedProcedure(GridMergeRequest.extend(MEDIA_JOB_FIELDS), (request) =>
		runMediaJob('grid_merge', request, runGridMerge),
	),
}
