# Sourced by the scripts at the root.
#
# need_packages NAME...   installs with apt what is missing of these and of what every
#                         build needs. Where there is no apt, CMake says what it misses.

# The compiler, which shares out link-time work through make, and the generator; then compressed arrays (two), zip
# archives and XML files.
build_packages=(g++ make cmake ninja-build zlib1g-dev libdeflate-dev libminizip-dev libxml2-dev)

need_packages() {
  command -v apt-get >/dev/null && command -v dpkg-query >/dev/null || return 0
  local package missing=() as_root=()
  for package in "${build_packages[@]}" "$@"; do
    [[ $(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null) == installed ]] || missing+=("$package")
  done
  ((${#missing[@]})) || return 0

  if ((EUID != 0)); then
    if ! command -v sudo >/dev/null; then
      echo "These packages are missing, and there is no sudo to install them: ${missing[*]}" >&2
      return 1
    fi
    as_root=(sudo)
  fi
  echo "Installing ${missing[*]}" >&2
  # A package source that doesn't answer is no reason to stop while the others do.
  "${as_root[@]}" apt-get update -qq >&2 || true
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
    apt-get install -qq -y -o Dpkg::Use-Pty=0 --no-install-recommends "${missing[@]}" >&2
}

# build PRESET TARGET   compiles what changed since the last time.
build() {
  [[ -f build/$1/build.ninja ]] || cmake --preset "$1" >&2
  cmake --build "build/$1" --target "$2" >&2
}
