# Sourced by the commands in bin/: installs what they need and this machine lacks.
cd "$(dirname "${BASH_SOURCE[0]}")/.."

if ! node -e 'process.exit(process.versions.node.split(".")[0] >= 20 ? 0 : 1)' 2>/dev/null; then
  echo 'Zarvo needs Node.js 20 or newer.' >&2
  exit 1
fi

# When the lock file has changed since.
install_packages() {
  if ! cmp -s package-lock.json node_modules/.installed-lock.json; then
    npm ci --no-audit --no-fund --no-update-notifier --loglevel=error
    cp package-lock.json node_modules/.installed-lock.json
  fi
}

has_chromium() {
  [ -n "${ZARVO_CHROMIUM:-}" ] || command -v chromium chromium-browser google-chrome chrome >/dev/null
}

# The tests run the application in the system's Chromium, and single pages in its headless shell,
# which does the same for half the work. They make do with Chromium where the shell cannot be had.
install_browsers() {
  local no_shell=.cache/no-headless-shell missing=()
  has_chromium || missing+=(chromium fonts-liberation)
  if [ "$(id -u)" = 0 ] && command -v apt-get >/dev/null; then
    if [ ! -e $no_shell ] && ! command -v chromium-headless-shell >/dev/null; then
      echo 'Installing Chromium…'
      apt-get update -qq || true
      apt_install chromium-headless-shell "${missing[@]}" || { mkdir -p .cache && touch $no_shell; }
    fi
    has_chromium || apt_install "${missing[@]}" || true
  fi
  if ! has_chromium; then
    echo 'Install Chromium, or name its program in ZARVO_CHROMIUM.' >&2
    return 1
  fi
}

apt_install() {
  DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "$@" >/dev/null
}
