// Plays whole matches of bots: for soak tests, balance and speed, or as a stream of all that a server sends.
#include "base/resources.h"
#include "tools/match/runner.h"

namespace {

std::FILE* open_stream(const std::string& name) {
  return name == "-" ? stdout : std::fopen(name.c_str(), "w");
}

}  // namespace

int main(int argc, char** argv) {
  const auto options = zrv::parse_run_options(argc, argv);
  if (!options) return 2;
  const zrv::Resources resources = zrv::shipped_resources();
  const zrv::Content content(resources);
  if (!content.maps.load_map(options->map)) {
    std::fprintf(stderr, "There is no map '%s'.\n", options->map.c_str());
    return 2;
  }
  std::FILE* stream = options->stream.empty() ? nullptr : open_stream(options->stream);
  if (!options->stream.empty() && !stream) {
    std::fprintf(stderr, "Can't write '%s'.\n", options->stream.c_str());
    return 2;
  }
  for (int i = 0; i < options->matches; ++i) {
    const auto match = make_bot_match(content, *options, i);
    if (stream)
      stream_match(*match, options->difficulty, stream);
    else
      summarise_match(*match);
  }
  return stream && std::fflush(stream) != 0 ? 1 : 0;
}
