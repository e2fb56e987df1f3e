/** The texts of the review of retained files. */
import type { SourceRecoveryEntry } from '@zarvo/contracts/daemon/source-recovery'
import { defineMessages } from '@zarvo/ui/messages'

/**
 * Words the review of retained files in two languages. The entry's state arrives as an English
 * word: en-US puts it into the sentence as it is, while pt-BR looks it up in this table. The
 * Record type demands a word for each state, so a new one in the contract does not compile until
 * it is added here.
 */
const states: Record<SourceRecoveryEntry['state'], string> = {
  pending: 'pendentes',
  conflict: 'em conflito',
  exported: 'exportados',
  resolved: 'resolvidos',
}

export const recoveryMessages = defineMessages({
  'en-US': {
    title: 'File recovery',
    // The method is shown as the service names it. A conflict over two files reads "Files
    // conflict", then the method, then "2 files."
    summary: ({ state, method, files }: SourceRecoveryEntry) =>
      `Files ${state} · ${method} · ${files.length === 1 ? '1 file' : `${files.length} files`}.`,
    review: 'Review file recovery',
    retry: 'Retry saving',
    note: 'Retained versions remain in the workspace journal after resolution. Review every affected file before choosing.',
    // The reason is put in as it comes, in whatever language it was written.
    diskUnavailable: (reason: string) => `Disk unavailable: ${reason}`,
    unavailable: '(unavailable)',
    absent: '(file absent)',
    versions: { baseline: 'baseline', accepted: 'accepted', disk: 'disk' },
    useAccepted: 'Use accepted version',
    keepDisk: 'Keep disk files',
    retryResolution: 'Retry resolution',
    dismiss: 'Dismiss pending resolution',
    dismissHint:
      'Dismissal does not undo a resolution already journaled by the daemon. Review its recovery entry to finish interrupted exports.',
    otherPending: 'Retry the pending resolution before choosing a different version.',
  },
  'pt-BR': {
    title: 'Recuperação de arquivos',
    // The table's words are masculine plural to agree with "Arquivos", even when a single file is
    // counted: a pending entry with one file begins "Arquivos pendentes" and ends "1 arquivo."
    summary: ({ state, method, files }) =>
      `Arquivos ${states[state]} · ${method} · ${files.length === 1 ? '1 arquivo' : `${files.length} arquivos`}.`,
    review: 'Revisar recuperação',
    retry: 'Tentar salvar de novo',
    note: 'As versões retidas continuam no diário da pasta depois da escolha. Revise todos os arquivos antes de escolher.',
    diskUnavailable: (reason) => `Disco indisponível: ${reason}`,
    unavailable: '(indisponível)',
    absent: '(sem arquivo)',
    versions: { baseline: 'original', accepted: 'digitado', disk: 'disco' },
    useAccepted: 'Usar a versão digitada',
    keepDisk: 'Manter os arquivos do disco',
    retryResolution: 'Tentar a escolha de novo',
    dismiss: 'Dispensar a escolha pendente',
    dismissHint:
      'Dispensar não desfaz uma escolha que o serviço já registrou. Revise a recuperação para terminar o que foi interrompido.',
    otherPending: 'Tente de novo a escolha pendente antes de escolher outra versão.',
  },
})
