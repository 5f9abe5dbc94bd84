/** The names of shot sizes and camera movements on screen. Prompts use the English names in `#shared`. */
export const filmTerms = {
	'filmTerm.els': ['大远景', 'ELS'],
	'filmTerm.ws': ['全景', 'WS'],
	'filmTerm.fs': ['全身', 'FS'],
	'filmTerm.ms': ['中景', 'MS'],
	'filmTerm.mcu': ['中近景', 'MCU'],
	'filmTerm.cu': ['特写', 'CU'],
	'filmTerm.ecu': ['大特写', 'ECU'],

	'filmTerm.static': ['固定', 'Static'],
	'filmTerm.push-in': ['推进', 'Push-In'],
	'filmTerm.pull-out': ['拉远', 'Pull-Out'],
	'filmTerm.zoom-in': ['变焦推近', 'Zoom In'],
	'filmTerm.zoom-out': ['变焦拉远', 'Zoom Out'],
	'filmTerm.dolly-zoom': ['滑动变焦', 'Dolly Zoom'],
	'filmTerm.tracking': ['跟拍', 'Tracking'],
	'filmTerm.pan': ['横摇', 'Pan'],
	'filmTerm.tilt': ['俯仰', 'Tilt'],
	'filmTerm.whip-pan': ['甩镜', 'Whip Pan'],
	'filmTerm.crane': ['升降', 'Crane'],
	'filmTerm.arc': ['环绕', 'Arc / 360°'],
	'filmTerm.pov': ['主观视角', 'POV'],
} as const
