#include "assets/street/setting.h"

#include <algorithm>
#include <array>

namespace zrv::assets {
namespace {

using Edge = Setting::Edge;
using Beyond = Setting::Beyond;
using Rooms = Setting::Rooms;

// clang-format off
constexpr std::array<Setting, 6> SETTINGS{{
//  map         ground          tint      wall            tint      on it          beyond            houses          lamps               height energy laundry rooms
    {"projects", Look::asphalt,  0xd8c4b4, Look::brick,    0xb98f78, Edge::bare,    Beyond::city,     Look::brick,    0xff9a3c, 0xffb870, 8.2f, 9, true,  Rooms::homes},
    {"docks",    Look::asphalt,  0xe8d4b8, Look::concrete, 0x8d9aa8, Edge::bare,    Beyond::harbour,  Look::concrete, 0xffa868, 0xcfe0ff, 8.5f, 18, false, Rooms::stores},
    {"strip",    Look::asphalt,  0xb8b0d0, Look::concrete, 0x6a5a80, Edge::neon,    Beyond::city,     Look::concrete, 0xff8ad0, 0x8ad8ff, 8.6f, 9, false, Rooms::bars},
    {"yard",     Look::asphalt,  0xd8b898, Look::brick,    0xa88468, Edge::bare,    Beyond::rails,    Look::brick,    0xffb468, 0xffd8a8, 7.6f, 9, false, Rooms::stores},
    {"rooftops", Look::asphalt,  0x98a0b8, Look::brick,    0x9a88a0, Edge::windows, Beyond::roofs,    Look::brick,    0xffb468, 0xffd8b0, 9.0f, 16, false, Rooms::homes},
    {"mall",     Look::terrazzo, 0xffffff, Look::plain,    0x8a8580, Edge::shops,   Beyond::ceiling,  Look::plain,    0xfff0dc, 0xe4f0ff, 6.2f, 8, false, Rooms::shops},
}};
// clang-format on

}  // namespace

Look tube_light(int number) {
  constexpr std::array LIGHTS{Look::pink, Look::cyan, Look::amber, Look::green};
  return LIGHTS[std::size_t(number) % LIGHTS.size()];
}

const Setting* setting_of(std::string_view map) {
  const auto found = std::ranges::find(SETTINGS, map, &Setting::map);
  return found == SETTINGS.end() ? nullptr : &*found;
}

}  // namespace zrv::assets
