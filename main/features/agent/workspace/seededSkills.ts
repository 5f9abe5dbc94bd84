/*
 * Holds the recipes as Markdown, keyed by skill name. `prepareWorkspace` goes through the record
 * and writes each text to `.claude/skills/<key>/SKILL.md`, so a new entry here becomes a new file
 * without further code. The recipe has the agent end its turn while plans and generations are
 * pending, and so depends on `WakeScheduler` to start the next turn with the news. The texts are
 * template literals: the button names are filled in when the module loads, and backticks meant for
 * the Markdown have to be escaped.
 */
import { FILM_BUTTON } from '#shared'

/**
 * Fills the `description` field in the recipe's front matter, so it has to stay on a single line.
 */
const AD_VIDEO =
	'One-shot ad video creation: copy → storyboard images → image-to-video → final assembly, four waves fully automated'

/**
 * Taken by position: the Chinese label comes first in `FILM_BUTTON`. If that order changed, the
 * recipe's last step would give the user the button's name in the wrong language. Using the shared
 * labels keeps the recipe in step with them.
 */
const [CHINESE_BUTTON, BUTTON] = FILM_BUTTON

/** The recipes that the app writes into its own workspace folder, by name. */
export const SEEDED_SKILLS: Record<string, string> = {
	'ad-video': `---
name: ad-video
description: ${AD_VIDEO}
---

# Ad video in four waves

One request from the user runs in four waves. Edges are dependencies: a video node that is connected from an image node takes that image as its first frame. Never copy image URLs by hand.

## Before you begin

The tools come as \`vellora:propose_canvas_ops\` or, from the MCP server \`vellora-canvas\`, as \`propose_canvas_ops\`. Use the form that you have been given.

Call the health check first (\`vellora:ping\` or \`ping\`). When it fails or doesn't answer ok, stop. Ask the user to open the Vellora desktop app, keep it in the foreground and try again. No retries, no workarounds, no dry runs.

## Wave 1: copy

1. Propose two to four nodes of type \`prompt\` (never \`text\`), one ad line each.
2. End your turn: you are woken up once they are on the canvas.
3. Call \`generate_media\` with the modality \`text\` for each.
4. End your turn. The copy arrives as a plan that waits for the user, and you are told when it is applied.

## Wave 2: storyboard images

1. Call \`read_node\` for each line: what wakes you up names the nodes only, not their text.
2. Propose two to four image nodes whose prompts come from the copy.
3. End your turn until the images are done.

## Wave 3: video

1. For each image, propose a video node whose prompt describes camera movement and pacing, and an \`add_edge\` from the image to the video.
2. With several incoming edges, the first image is the first frame and the others are references (\`refAssetUrls\`).
3. A video whose images are still being generated waits, and starts when they are done. End your turn.

## Wave 4: assembly

1. Propose a \`video_composite\` node labelled "Final", and one \`add_edge\` from each storyboard video to it, in the order of the story: the order of the edges is the timeline. \`audio\` nodes with an edge to it are heard too: one that speaks begins with the video in the same place of that order, or once the one before has ended; a song plays under the whole film.
2. Don't call \`generate_media\` for it: a composite doesn't generate.

## When a plan is rejected

You are told which one. Don't go on with waves that depend on it. Ask the user in one or two sentences what to change, and wait.

## At the end

- Sum up the nodes that came out, the final one included, and how each step went; for what failed, say how to try again.
- Tell the user to press "${BUTTON}" on the final node, which is called "${CHINESE_BUTTON}" in Chinese: use the name in the user's language. It joins the videos with the system's ffmpeg, and asks for ffmpeg to be installed when that is missing.
`,
}
