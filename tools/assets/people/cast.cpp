#include "assets/people/cast.h"

namespace zrv::assets {
namespace {

constexpr std::uint32_t FAIR = 0xdeb296, TAN = 0xcc9c7e, BROWN = 0xb28062;

// The match deals these bodies out by team (avatar_for), so that sides can be told apart from afar: 04, 06
// and 10 wear reds, 09, 12 and 17 blues. 18 and the women play on both sides, in white and grey.
// clang-format off
const std::vector<Person> CAST{
    {"Male_Adult_04", {}, {.jaw = 1.02f, .skin = BROWN, .iris = 0x3c2616, .hair = 0x17110d},
     // top       dark      light     inner     bottom    dark      light     shoe      light     sole      laces
     {0xc92f35, 0x8c1f25, 0xf0ece6, 0xf0ece6, 0xb9b3ab, 0x8d8780, 0xe9ebee, 0xe8e6e0, 0xb33a32, 0xf4f2ec, 0xf2f2f0},
     hoodie_and_shorts, flat_top},
    {"Male_Adult_06", {.girth = 1.02f}, {.jaw = 1.07f, .chin = 1.1f, .nose_width = 1.1f, .brow_weight = 1.2f, .stubble = 0.8f, .skin = TAN, .hair = 0x2a1c12},
     {0xc23a2e, 0x84271f, 0xefe6d6, 0xe6e0d2, 0x8c2f2a, 0x5f201d, 0xb4453c, 0x2c2e33, 0xe8e6e0, 0xe9e6dc, 0xf0f0f0},
     tee_and_jeans, curls},
    {"Male_Adult_09", {.shoulders = 1.03f}, {.jaw = 0.98f, .cheeks = 0.97f, .nose = 1.1f, .skin = FAIR, .iris = 0x4b6a7c, .hair = 0x5b3c20},
     {0x2b66b4, 0x1d4780, 0x79a6dc, 0xe7e3d8, 0x4a6288, 0x33455f, 0x6f88ae, 0x3a2a1e, 0x4a3626, 0x1c1a18, 0xd8c9a8},
     bomber, quiff},
    {"Male_Adult_10", {.girth = 1.06f, .shoulders = 1.03f, .belly = 0.010f}, {.jaw = 1.10f, .cheeks = 1.04f, .nose_width = 1.15f, .neck = 1.08f, .brow_weight = 1.3f, .stubble = 1, .skin = TAN, .hair = 0x3a2c20, .cap = 0xd9731f},
     {0xe07a22, 0xb05a15, 0xf2e4cf, 0x7a2b20, 0x9c4a2a, 0x6f331c, 0xbf6b45, 0x5a3f25, 0x6d4d2e, 0x2a2622, 0xc9b48a},
     worker, cap},
    {"Male_Adult_12", {.girth = 0.98f}, {.jaw = 0.97f, .nose = 0.95f, .skin = BROWN, .hair = 0x120d0a},
     {0x2160b4, 0x184680, 0xf0f2f4, 0xf0f2f4, 0x2160b4, 0x184680, 0xf0f2f4, 0xf0f2f4, 0x1d4f8c, 0xdfe3e8, 0xe9edf2},
     tracksuit, buzz_cut},
    {"Male_Adult_17", {.girth = 1.05f, .shoulders = 1.04f}, {.jaw = 1.05f, .chin = 1.1f, .brow = 1.15f, .neck = 1.08f, .brow_tilt = 0.25f, .stubble = 0.5f, .skin = TAN, .hair = 0x7a1f16},
     {0x3f86d2, 0x2b609c, 0x18304e, 0x18304e, 0x56749c, 0x3d5474, 0x7f9cc2, 0x1f1f22, 0x2c2c30, 0x141416, 0x8f8f92},
     sleeveless, mohawk},
    {"Male_Adult_18", {}, {.jaw = 1.0f, .cheeks = 1.03f, .nose_width = 1.12f, .lips = 1.2f, .skin = BROWN, .hair = 0x14100d},
     {0xd3d6da, 0x9a9ea4, 0xf1f2f4, 0x55585e, 0x83878e, 0x62666d, 0xa6aab1, 0xece9e2, 0x9a9ea4, 0xf2f0ea, 0x2a2a2a},
     padded, afro},
    {"Female_Adult_01", {.woman = true}, {.jaw = 0.90f, .chin = 0.85f, .nose = 0.85f, .nose_width = 0.88f, .lips = 1.25f, .brow = 0.7f, .neck = 0.86f, .ears = 0.9f, .eyes = 1.12f, .brow_weight = 0.8f, .lashes = 1, .skin = TAN, .iris = 0x4a5a2e, .hair = 0x1d1410, .lipstick = 0xd2706c},
     {0xbfc2c7, 0x8c9096, 0xe6e7ea, 0xf1efea, 0x7f838a, 0x5f636a, 0xa2a6ad, 0x26262a, 0x3a3a40, 0x18181a, 0xb8b09a},
     crop_jacket, ponytail},
    {"Female_Adult_04", {.woman = true, .girth = 0.99f}, {.jaw = 0.92f, .chin = 0.88f, .cheeks = 1.02f, .nose = 0.88f, .nose_width = 0.9f, .lips = 1.2f, .brow = 0.7f, .neck = 0.86f, .ears = 0.9f, .eyes = 1.1f, .brow_weight = 0.85f, .lashes = 1, .skin = FAIR, .iris = 0x4b6a7c, .hair = 0x6e3419, .lipstick = 0xdb7d74},
     {0xe4e5e8, 0xb4b6ba, 0xf6f6f8, 0xffffff, 0x74787f, 0x565a61, 0x94989f, 0x2b2320, 0x3d322d, 0x1a1614, 0x2b2320},
     office_shirt, bob},
};
// clang-format on

}  // namespace

const std::vector<Person>& people() {
  return CAST;
}

}  // namespace zrv::assets
