# Shared by ./run and ./check: installs what is missing on a Debian machine, then builds.

packages=(
    cmake ninja-build ccache mold g++ pkg-config
    libsdl2-dev libgles-dev libegl-dev libgl1-mesa-dri libfreetype-dev libfontconfig-dev fonts-wqy-microhei
    fonts-dejavu-core
    libpng-dev libjpeg62-turbo-dev libcurl4-openssl-dev libtinyxml2-dev rapidjson-dev libminizip-dev
    libavcodec-dev libavformat-dev libavutil-dev libswscale-dev libswresample-dev
    libprotobuf-dev protobuf-compiler libluajit-5.1-dev libssl-dev zlib1g-dev liblzo2-dev
    libgtest-dev libgmock-dev libbenchmark-dev default-jdk-headless
)

install_missing() {
    local missing=() name
    for name in "${packages[@]}"; do
        # Of a package that is installed for several architectures each has a line.
        dpkg-query -W -f='${db:Status-Status}\n' "$name" 2>/dev/null | grep -qx installed || missing+=("$name")
    done
    [ ${#missing[@]} -eq 0 ] && return 0
    echo "Installing: ${missing[*]}"
    local root=()
    if [ "$(id -u)" -ne 0 ]; then
        if ! command -v sudo >/dev/null; then
            echo "That needs root, and there is no sudo here. As root: apt-get install ${missing[*]}" >&2
            exit 1
        fi
        root=(sudo)
    fi
    "${root[@]}" apt-get update -qq
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends \
        "${missing[@]}" >/dev/null
}

# build FOLDER [cmake options]: configures once and builds; says little when all is well. `targets` may name
# what to build of it.
build() {
    local folder=$1
    shift
    [ -f "$folder/build.ninja" ] && [ $# -eq 0 ] || cmake -S . -B "$folder" -G Ninja "$@" >/dev/null
    [ -f "$folder/.ninja_log" ] || echo "The first build takes some minutes."
    # On a terminal one line shows the progress; elsewhere every hundredth step gets one.
    if [ -t 1 ]; then
        cmake --build "$folder" ${targets:+--target $targets}
    else
        cmake --build "$folder" ${targets:+--target $targets} |
            grep --line-buffered -vP '^(\[(?!\d+00/)\d+/\d+\] |ninja: no work)' || [ "${PIPESTATUS[0]}" -eq 0 ]
    fi
}
