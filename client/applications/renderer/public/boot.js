// Runs before the first paint: gives the boot screen the last theme's colours and the person's
// language. Each step stands alone, so that whatever fails leaves the light theme or English.
;(function () {
  function saved(key) {
    return JSON.parse(localStorage.getItem(key))
  }

  try {
    const colours = saved('zarvo:boot-appearance') || {}
    for (const name of ['background', 'foreground', 'highlight']) {
      const colour = colours[name]
      if (typeof colour === 'string' && colour !== '') {
        document.documentElement.style.setProperty('--boot-' + name, colour)
      }
    }
  } catch {}

  function chosenLanguage() {
    try {
      return (saved('zarvo:client-preferences') || {}).language
    } catch {}
  }

  try {
    const chosen = chosenLanguage()
    const candidates =
      chosen === 'en-US' || chosen === 'pt-BR'
        ? [chosen]
        : navigator.languages && navigator.languages.length > 0
          ? navigator.languages
          : [navigator.language]
    const match = candidates
      .map((tag) => tag.trim().slice(0, 3).toLowerCase())
      .find((tag) => /^(en|pt)([-_]|$)/.test(tag))
    const portuguese = match !== undefined && match.startsWith('pt')
    document.documentElement.lang = portuguese ? 'pt-BR' : 'en-US'
    document.addEventListener(
      'readystatechange',
      () => {
        const status = document.getElementById('boot-status')
        if (status && portuguese) status.textContent = 'Iniciando o Zarvo…'
      },
      { once: true },
    )
  } catch {}
})()
