export { type NodeSkills, nodeSkills, skillsPayload, textOf, textsOf, unique, withData } from '#shared'
