import { useView } from '../../store'
import { viewCentre } from './place'

/** Opens the menu for new nodes in the middle of the window, so that the user chooses the kind of node to add. */
export const openQuickAddAtCentre = (): void =>
	useView.setState({
		quickAdd: { screen: { x: innerWidth / 2, y: innerHeight / 2 }, canvas: viewCentre(), isAnywhere: true },
	})
