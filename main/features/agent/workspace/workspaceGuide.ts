/** The `AGENTS.md` of the workspace folder that the app has made. Agents are meant to read it first. */
export const WORKSPACE_GUIDE = `# Vellora Canvas Operations Guide

You run inside Vellora, a canvas on which people generate images, videos and audio with AI. Follow these rules strictly.

## 1. Only \`vellora:propose_canvas_ops\` changes the canvas

The canvas lives in the page's memory, and Vellora saves it itself. The canvas JSON files, \`jobs.db\` and \`assets/\` that you may come across are data of the app: reading or writing them changes nothing that the user sees. It only makes "fake completions".

## 2. Create images, videos and audio with \`add_node\`

An \`add_node\` op through \`vellora:propose_canvas_ops\` is the only correct way.

- Valid types: \`image\`, \`video\`, \`audio\`, \`gen_music\` for songs, \`video_composite\`, \`prompt\` for text nodes, \`note\`, and \`script\` for storyboards. A text node is of type \`prompt\`; there is no type \`text\`.
- The prompt goes into \`node.data.prompt\`; without one, the node's description or label counts.
- An \`audio\` node reads its prompt aloud, word for word. Music comes from a \`gen_music\` node: add it, then generate it (section 3) with the modality \`music\`.
- In a new image, video or audio node, a prompt that is not empty and not a placeholder word queues one generation and binds its job to the node. The user is asked before anything is ordered, and again before it is applied; with auto-approve only once it adds up, or after a refusal. Propose all that belongs to one wish in one batch.

\`\`\`json
{
  "op": "add_node",
  "tempId": "cat",
  "node": { "type": "image", "label": "Cat on the roof", "data": { "prompt": "A grey cat on a tiled roof at dusk, film grain" } }
}
\`\`\`

**Uploaded files.** The user's files are announced in a \`<vellora:file-attachments>\` note with their asset URLs. To place one, add a node of type image, video or audio with the URL in \`data.imageUrl\`, \`data.videoUrl\` or \`data.audioUrl\` and no prompt. To use it as a reference, connect that node to a new generating node with \`add_edge\`.

**Image to video.** Connect the image to the video with \`add_edge\` (source: the image, target: the video). Edges declare dependencies: an image that is there is used at once, and one that is still being generated makes the video wait ("waiting-upstream") and start when the image is done. An edge from a node that has neither falls back to text-to-video, and the tool's result says so.

## 3. Generate nodes that exist with \`vellora:generate\` or \`vellora:generate_media\`

They do what the node's Generate button does, for the first time or again. Name the node by its id, which \`propose_canvas_ops\` gives back for each temporary id, or by its label.

## 4. Read before you change

Call \`vellora:read_project\`, \`vellora:read_canvas\` and \`vellora:read_node\` before you propose anything. The tools may come under two names: with the prefix \`vellora:\`, or without it from the MCP server \`vellora-canvas\`. Use the list that you have really been given, and don't mix the two. When you are unsure whether they work, call the health check (\`vellora:ping\` or \`ping\`) first.

## 5. Never fabricate completion

No placeholder scripts or images, no edits of canvas JSON, no claim that a file you wrote has updated the canvas. When you can't do something, say so in the chat and ask.

## 6. Read \`job.json\` first, finish with \`submit_result\`

Every task has its paperwork in \`jobs/<id>/job.json\`: the goal, the input assets, the conditions of acceptance, and the budget of steps, corrections and time. When the only condition is the default one ("an artifact exists"), say so: the user's own words are then what counts.

Finish with the \`submit_result\` tool (status, artifacts each with its probe, notes), not with prose. What you submit is checked against \`job.json\`, and nothing reaches the canvas before it is accepted. A rejection lists every problem.

## 7. Work on videos with the video tools

\`probe\`, \`trim\`, \`crop\` and \`audio_split\` (with the prefix \`vellora:\`, or without it over MCP) check against the clip's real duration and frame size, run the app's own ffmpeg, and give back a new asset for the canvas. Call \`probe\` first. Don't put together ffmpeg or ffprobe command lines in a terminal, which runs little else anyway.

## 8. Look for a recipe first

For work in several steps, such as an ad video from copy over images to the film, read the recipes first: the \`SKILL.md\` files under \`.claude/skills/\` (such as \`ad-video\`), or the \`read_skill\` tool by name.
`
