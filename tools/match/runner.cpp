#include "tools/match/runner.h"

#include <chrono>
#include <cstdint>
#include <deque>
#include <string>

#include "base/json.h"
#include "base/random.h"
#include "net/messages.h"

namespace zrv {

namespace {

constexpr int FIRST_ID = 9;      // where a server's bots begin
constexpr int SEAT_STARTS = 80;  // ids decide loadouts and habits; homies start at 100

std::string match_id_of(std::uint64_t seed) {
  Random random(seed);
  char text[40];
  std::snprintf(text, sizeof text, "%08llx-%04llx-4%03llx-8%03llx-%012llx",
                static_cast<unsigned long long>(random.bits() & 0xffffffff),
                static_cast<unsigned long long>(random.bits() & 0xffff),
                static_cast<unsigned long long>(random.bits() & 0xfff),
                static_cast<unsigned long long>(random.bits() & 0xfff),
                static_cast<unsigned long long>(random.bits() & 0xffffffffffff));
  return text;
}

void put_line(std::FILE* out, const std::string& text) {
  std::fwrite(text.data(), 1, text.size(), out);
  std::fputc('\n', out);
}

}  // namespace

std::unique_ptr<ZrvMatch> make_bot_match(const Content& content, const RunOptions& options, int number) {
  auto match = std::make_unique<ZrvMatch>(
      content, MatchOptions{.mode = options.mode, .map = options.map, .server = true});
  const int seed = options.seed + number;
  match->match_id = match_id_of(static_cast<std::uint64_t>(seed));
  match->seed_value = 1 + seed;
  // Two matches in a row have the same bots with the sides swapped.
  match->next_actor_id = FIRST_ID + seed / 2 % SEAT_STARTS;
  match->bots.set_difficulty(options.difficulty);
  // The first bot opens the match for the others, and nobody has to warm up for a player.
  match->spawn("", seed % 2 == 0 ? Team::red : Team::blue, true);
  match->fill_bots();
  match->phase = Phase::active;
  return match;
}

void stream_match(ZrvMatch& match, Difficulty difficulty, std::FILE* out) {
  std::deque<ConfirmedEvent> waiting;
  const Connection events =
      match.confirmed_event.connect([&](const ConfirmedEvent& event) { waiting.push_back(event); });
  put_line(out, to_text(Json{{"kind", "match"},
                             {"map", match.map_id},
                             {"mode", text(match.mode)},
                             {"match_id", match.match_id},
                             {"difficulty", text(difficulty)}}));
  int last_snapshot = 0;
  while (!match.result) {
    match.step();
    if (!waiting.empty()) put_line(out, messages::take_events(waiting).text);
    if (match.tick % 3 == 1) continue;  // twenty a second
    put_line(out, messages::snapshot(match.snapshot(last_snapshot), match.result.has_value()).text);
    last_snapshot = match.tick;
  }
  while (!waiting.empty()) put_line(out, messages::take_events(waiting).text);
  put_line(out, to_text(Json{{"kind", "result"}, {"result", result_record(*match.result)}}));
}

void summarise_match(ZrvMatch& match) {
  const auto start = std::chrono::steady_clock::now();
  while (!match.result) match.step();
  const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
  int kills = 0;
  for (const auto& actor : match.actors) kills += actor->kills;
  const MatchResult& result = *match.result;
  std::printf("%s %s %s winner %s %d %d : %d, %d kills, %d s played in %.2f s (%.1f us a tick)\n",
              match.map_id.c_str(), std::string(text(match.mode)).c_str(),
              std::string(text(result.reason)).c_str(), std::string(text(result.winner)).c_str(),
              result.winner_actor_id, result.red_score, result.blue_score, kills, result.duration_seconds,
              seconds, seconds * 1e6 / match.tick);
}

}  // namespace zrv
