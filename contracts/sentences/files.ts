import { sentences } from './list.ts'

/** About the files of this computer, and the folders that are open. */
export const files = sentences({
  'This folder isn’t on this computer.': 'Esta pasta não está neste computador.',
  'This file or folder isn’t there anymore.': 'Este arquivo ou pasta não existe mais.',
  'This path leaves its folder.': 'Este caminho sai da pasta.',
  'This is a file, not a folder.': 'Isto é um arquivo, não uma pasta.',
  'This isn’t a file that can be opened.': 'Isto não é um arquivo que se possa abrir.',
  'The file is too large.': 'O arquivo é grande demais.',
  'Only text files can be edited.': 'Só arquivos de texto podem ser editados.',
  'This file changed on its computer.': 'Este arquivo mudou no computador dele.',
  'You don’t have permission to do this here.': 'Você não tem permissão para fazer isso aqui.',
  'This disk can only be read.': 'Este disco só pode ser lido.',
  'The disk is full.': 'O disco está cheio.',
  'This name is too long.': 'Este nome é longo demais.',
  'The disk doesn’t allow this ({code}).': 'O disco não permite isso ({code}).',

  // Opening and changing
  'This folder holds too much to list.': 'Esta pasta tem coisas demais para listar.',
  'Choose a folder by its full path.': 'Escolha uma pasta pelo caminho completo.',
  'There is no folder at “{path}”.': 'Não há nenhuma pasta em “{path}”.',
  '“{name}” can’t be the name of a file or folder.':
    '“{name}” não pode ser o nome de um arquivo ou pasta.',
  'There already is a “{name}” here.': 'Já existe um “{name}” aqui.',

  // Saving
  'Files of more than 16 MB can’t be saved here.':
    'Arquivos com mais de 16 MB não podem ser salvos aqui.',
  'Something else has been writing this file for long. Try again.':
    'Outro programa está gravando este arquivo há muito tempo. Tente de novo.',
  'The file does not stop changing on disk.': 'O arquivo não para de mudar no disco.',
  'The file was changed on disk in the same place.':
    'O arquivo foi alterado no disco no mesmo lugar.',
  'The file is not on disk any more, or no text.':
    'O arquivo não está mais no disco, ou não é texto.',
  '{reason} Your text is retained in journal.': '{reason} Seu texto está guardado no diário.',
  'This save was sent before with another text.': 'Este salvamento já foi enviado com outro texto.',

  // Git
  'Git takes too long in this folder.': 'O Git está demorando demais nesta pasta.',
  'Git could not do this.': 'O Git não conseguiu fazer isso.',
  'Git is not installed on this computer.': 'O Git não está instalado neste computador.',
  'These changes are too large to show.': 'Estas alterações são grandes demais para mostrar.',
  'There are more changed files than can be shown.':
    'Há mais arquivos alterados do que é possível mostrar.',
  'There is no branch “{name}” here.': 'Não há nenhuma branch “{name}” aqui.',
  'There are many files to change. The folder follows when it is done.':
    'Há muitos arquivos para trocar. A pasta acompanha quando terminar.',

  // Recovery
  'This file has no text to show.': 'Este arquivo não tem texto para mostrar.',
  'This text is not waiting any more.': 'Este texto não está mais esperando.',
  'Source conflict changed. Review it again before you choose a version.':
    'O conflito mudou. Confira de novo antes de escolher uma versão.',
})
