# Shared by ./run, ./test, ./bench and .ci/run, which source it: installs what is missing, and builds.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

program_packages=(g++ cmake ninja-build pkg-config ccache mold qt6-base-dev qt6-svg-dev qt6-qpa-plugins
  qt6-wayland libgl-dev libxcb1-dev libfontconfig-dev libtbb-dev libpixman-1-dev zlib1g-dev libcups2-dev libsane-dev xdg-utils
  shared-mime-info desktop-file-utils fonts-open-sans fonts-ebgaramond fonts-lobstertwo fonts-quicksand
  fonts-league-spartan fonts-oldstandard fonts-kaushanscript)
# The tests check our files with programs that we did not write; the benchmarks measure against them.
test_packages=("${program_packages[@]}" libgtest-dev libgmock-dev libbenchmark-dev python3 libjpeg-dev
  libjpeg-turbo-progs libimage-exiftool-perl graphicsmagick libtiff-dev libtiff-tools poppler-utils qpdf ghostscript
  cups-daemon cups-client cups-ppdc cups-core-drivers cups-ipp-utils sane-airscan dbus-daemon hugin-tools enblend xvfb
  metacity xclip xdotool libglib2.0-bin python3-gi gir1.2-gtk-3.0 gsettings-desktop-schemas fonts-dejavu-core
  fonts-noto-color-emoji at-spi2-core gir1.2-atspi-2.0 ibus-hangul)
# Large libraries that nothing but a benchmark needs: see benchmark_peers in cmake/folder_library.cmake.
bench_packages=("${test_packages[@]}" libvips-dev libvips-tools libmypaint-dev)

fail() {
  echo "$*" >&2
  exit 1
}

# install_missing PACKAGE...
install_missing() {
  # Not Debian or one of its family: CMake will say what it misses.
  command -v dpkg-query >/dev/null || return 0

  local installed package missing=()
  installed=$(dpkg-query --show --showformat='${db:Status-Status} ${Package}\n' "$@" 2>/dev/null || true)
  for package in "$@"; do
    [[ $'\n'$installed$'\n' == *$'\n'"installed $package"$'\n'* ]] || missing+=("$package")
  done
  ((${#missing[@]})) || return 0

  local install=(apt-get install --no-install-recommends "${missing[@]}") as_root=()
  if ((EUID != 0)); then
    command -v sudo >/dev/null || fail "Please install these as root, then try again: ${install[*]}"
    as_root=(sudo)
  fi
  echo "Installing ${missing[*]}"
  # One unreachable package source must not stop us; the installation tells whether it mattered.
  "${as_root[@]}" apt-get update -qq || true
  "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive "${install[@]}" -y -qq
}

# build PRESET [TARGET...]
build() {
  local preset=$1 folder=$root/build/$1
  shift
  if [[ ! -e $folder/build.ninja ]]; then
    cmake -S "$root" --preset "$preset" --log-level=WARNING >/dev/null
  fi
  ninja -C "$folder" "$@"
}

# run_tests PRESET [CTEST OPTION...]
run_tests() {
  ctest --test-dir "$root/build/$1" --parallel "$(nproc)" --output-on-failure --no-tests=error "${@:2}"
}
