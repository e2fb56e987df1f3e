# Sourced by the commands in bin/: installs the packages when the lock file has changed since.
cd "$(dirname "${BASH_SOURCE[0]}")/.."

if ! node -e 'process.exit(process.versions.node.split(".")[0] >= 20 ? 0 : 1)' 2>/dev/null; then
  echo 'Zarvo needs Node.js 20 or newer.' >&2
  exit 1
fi

if ! cmp -s package-lock.json node_modules/.installed-lock.json; then
  npm ci --no-audit --no-fund --loglevel=error
  cp package-lock.json node_modules/.installed-lock.json
fi

# Zarvo's windows without the desktop runtime, and the tests, run on the system's Chromium.
install_chromium() {
  if [ -n "${ZARVO_CHROMIUM:-}" ] || command -v chromium chromium-browser google-chrome chrome >/dev/null; then
    return
  fi
  if [ "$(id -u)" = 0 ] && command -v apt-get >/dev/null; then
    echo 'Installing Chromium…'
    apt-get update -qq && DEBIAN_FRONTEND=noninteractive apt-get install -y -qq chromium >/dev/null
  else
    echo 'Install Chromium, or name its program in ZARVO_CHROMIUM.' >&2
    exit 1
  fi
}
