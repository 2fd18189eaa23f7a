// Plays whole matches of bots and tells what they did: for soak tests, balance, maps and speed. Or streams
// all that a server sends.
#include "base/resources.h"
#include "tools/match/player_totals.h"
#include "tools/match/runner.h"

namespace {

std::FILE* open_stream(const std::string& name) {
  return name == "-" ? stdout : std::fopen(name.c_str(), "w");
}

void play_practice(const zrv::Content& content, const std::vector<std::string>& maps,
                   zrv::RunOptions options) {
  zrv::PlayerTotals all;
  for (const std::string& map : maps) {
    zrv::PlayerTotals totals;
    options.map = map;
    for (int i = 0; i < options.matches; ++i) totals.play(content, options, i);
    totals.report(map);
    all.add(totals);
  }
  if (maps.size() > 1) all.report("all");
}

}  // namespace

int main(int argc, char** argv) {
  const auto options = zrv::parse_run_options(argc, argv);
  if (!options) return 2;
  const zrv::Resources resources = zrv::shipped_resources();
  const zrv::Content content(resources);
  const bool everywhere = options->player && options->map == "all";
  if (!everywhere && !content.maps.load_map(options->map)) {
    std::fprintf(stderr, "There is no map '%s'.\n", options->map.c_str());
    return 2;
  }
  if (options->player) {
    play_practice(content, everywhere ? content.maps.ids() : std::vector{options->map}, *options);
    return 0;
  }
  std::FILE* stream = options->stream.empty() ? nullptr : open_stream(options->stream);
  if (!options->stream.empty() && !stream) {
    std::fprintf(stderr, "Can't write '%s'.\n", options->stream.c_str());
    return 2;
  }
  zrv::Totals totals;
  for (int i = 0; i < options->matches; ++i) {
    const auto match = make_bot_match(content, *options, i);
    if (stream) {
      stream_match(*match, stream);
    } else if (!watch_match(*match, *options, totals)) {
      std::fprintf(stderr, "Can't write '%s'.\n", options->picture.c_str());
      return 1;
    }
  }
  if (stream) return std::fflush(stream) == 0 ? 0 : 1;
  totals.report();
  return 0;
}
