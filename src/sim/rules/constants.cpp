#include "sim/rules/constants.h"

namespace zrv::ZrvRules {

namespace {

// At most 16 characters each, or clients refuse the snapshot that carries one.
constexpr std::array<std::string_view, 20> BOT_NAMES{
    "Corner Store", "Lil Static",  "Two Tone", "Mango",       "Deuce",  "Nightbus",  "Penny",
    "Okapi",        "Rooftop Ray", "Sunday",   "Quarterback", "Velvet", "Big Toast", "Miss Fuse",
    "Domino",       "Echo",        "Hotplate", "Pigeon",      "Tempo",  "Last Call"};

}  // namespace

std::string_view bot_name(int actor_id) {
  return BOT_NAMES[static_cast<std::size_t>(actor_id) % BOT_NAMES.size()];
}

}  // namespace zrv::ZrvRules
