const WIDE =
	/[\u1100-\u115f\u2e80-\u303e\u3041-\u33ff\u3400-\u4dbf\u4e00-\u9fff\ua000-\ua4cf\uac00-\ud7a3\uf900-\ufaff\ufe30-\ufe4f\uff00-\uff60\uffe0-\uffe6]/g

/** The width that a field needs for its text, in characters. East Asian characters take two. */
export const chipInputSize = (text: string): number =>
	Math.max(2, [...text].length + (text.match(WIDE)?.length ?? 0) + 1)
