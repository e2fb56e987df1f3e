/** Git on folders that may come from anywhere: it starts nothing that they name. */

export { findGit } from './find-git.ts'
export { type Git, type GitProgram, openGit } from './program.ts'
export { type Repository, repositoryAround, repositoryAt } from './repository.ts'
