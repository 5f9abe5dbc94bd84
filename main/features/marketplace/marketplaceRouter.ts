import { invokeProcedure, validatedProcedure } from '../../ipc/procedures'
import { fetchMarketplaceRegistry, repository } from './registry'
import { fetchDownloadCount, fetchReadme, fetchReleaseManifest } from './releases'

/** If the market can't be reached, these procedures return empty answers instead of an error. */
export const marketplaceRouter = {
	list: invokeProcedure(fetchMarketplaceRegistry),
	releaseManifest: validatedProcedure(repository, fetchReleaseManifest),
	readme: validatedProcedure(repository, fetchReadme),
	downloadCount: validatedProcedure(repository, fetchDownloadCount),
}
