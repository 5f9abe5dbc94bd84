export const WindowRoleRouter = () => <p>…</p>
