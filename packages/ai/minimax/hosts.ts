import type { ProviderContext } from '../contract'
import { versionedBase } from '../http'
import { recordOf } from '../vendors'

/** The address with the API version at its end, as most calls need it. */
export const minimaxBase = ({ baseURL }: ProviderContext): string => versionedBase(baseURL || recordOf('minimax').host!)

/** The address without a version, for calls with a version of their own. */
export const minimaxHost = (context: ProviderContext): string => minimaxBase(context).replace(/\/v\d+$/, '')
