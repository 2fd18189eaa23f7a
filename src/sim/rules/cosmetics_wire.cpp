// Cosmetics as short texts and numbers in snapshots.
#include <algorithm>
#include <array>
#include <charconv>

#include "sim/rules/cosmetics.h"

namespace zrv {

namespace {

constexpr std::string_view NOTHING_WORN = "-1|-1|-1|-1";
constexpr std::size_t MAX_IDENTITY = 32;

// Four whole numbers joined by "|".
std::optional<std::array<int, 4>> parse_indexes(std::string_view wire) {
  std::array<int, 4> indexes{};
  const char* at = wire.data();
  const char* const end = at + wire.size();
  for (std::size_t i = 0; i < indexes.size(); ++i) {
    if (i > 0 && (at == end || *at++ != '|')) return std::nullopt;
    const auto [next, error] = std::from_chars(at, end, indexes[i]);
    if (error != std::errc()) return std::nullopt;
    at = next;
  }
  if (at != end) return std::nullopt;
  return indexes;
}

}  // namespace

std::string ZrvCosmetics::identity_wire(const EquippedCosmetics& identity) const {
  std::string wire;
  for (const std::string_view slot : IDENTITY_SLOTS) {
    const auto worn = identity.find(slot);
    if (!wire.empty()) wire += '|';
    wire += std::to_string(worn == identity.end() ? -1 : index_of(worn->second));
  }
  return wire;
}

EquippedCosmetics ZrvCosmetics::identity_from_wire(std::string_view wire) const {
  const auto indexes = parse_indexes(wire);
  if (!indexes) return {};
  EquippedCosmetics identity;
  for (std::size_t i = 0; i < IDENTITY_SLOTS.size(); ++i) {
    if ((*indexes)[i] < 0) continue;
    const std::string id = id_at((*indexes)[i]);
    if (slot_for(id) != IDENTITY_SLOTS[i]) return {};
    identity.emplace(IDENTITY_SLOTS[i], id);
  }
  return identity;
}

bool ZrvCosmetics::valid_identity_wire(std::string_view wire) const {
  return wire.size() <= MAX_IDENTITY && (wire == NOTHING_WORN || !identity_from_wire(wire).empty());
}

int ZrvCosmetics::finish_index(std::string_view finish) {
  const auto at = std::ranges::find(FINISHES, finish);
  return at == FINISHES.end() ? 0 : static_cast<int>(at - FINISHES.begin()) + 1;
}

int ZrvCosmetics::style_wire(std::string_view finish, int tier) {
  return finish_index(finish) * 4 + std::clamp(tier, 1, MAX_TIER);
}

std::optional<SkinStyle> ZrvCosmetics::style_from_wire(std::int64_t value) {
  if (value < 1 || value > 23 || value % 4 == 0) return std::nullopt;
  const auto finish = static_cast<std::size_t>(value / 4);
  return SkinStyle{.finish = finish == 0 ? "" : std::string(FINISHES[finish - 1]),
                   .tier = static_cast<int>(value % 4)};
}

}  // namespace zrv
