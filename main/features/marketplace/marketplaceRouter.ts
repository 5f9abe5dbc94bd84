import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { fetchMarketplaceRegistry, repository } from './registry'
import { fetchDownloadCount, fetchReadme, fetchReleaseManifest } from './releases'

/** Whatever happens to the market, pages get an answer: an empty one, if need be. */
export const marketplaceRouter = {
	list: invokeProcedure(fetchMarketplaceRegistry),
	releaseManifest: validatedProcedure(repository, fetchReleaseManifest),
	readme: validatedProcedure(repository, fetchReadme),
	downloadCount: validatedProcedure(repository, fetchDownloadCount),
}
