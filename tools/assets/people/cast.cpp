#include "assets/people/cast.h"

namespace zrv::assets {
namespace {

constexpr std::uint32_t FAIR = 0xdeb296, TAN = 0xcc9c7e, BROWN = 0xb28062;

// clang-format off
const std::vector<Person> CAST{
    {"Male_Adult_04", {}, {.jaw = 1.02f, .skin = BROWN, .iris = 0x3c2616, .hair = 0x17110d},
     // top       dark      light     inner     bottom    dark      light     shoe      light     sole      laces
     {0x8f9296, 0x6f7277, 0xd9dcdf, 0xe8e6e0, 0x2b2f3a, 0x1f222b, 0xe9ebee, 0xe8e6e0, 0xb33a32, 0xf4f2ec, 0xf2f2f0},
     hoodie_and_shorts, flat_top},
    {"Male_Adult_06", {.girth = 1.02f}, {.jaw = 1.07f, .chin = 1.1f, .nose_width = 1.1f, .brow_weight = 1.2f, .stubble = 0.8f, .skin = TAN, .hair = 0x2a1c12},
     {0xa83a30, 0x6f2620, 0xe6e0d2, 0xe6e0d2, 0x3a5078, 0x2a3a58, 0x7f97bd, 0x2c2e33, 0xe8e6e0, 0xe9e6dc, 0xf0f0f0},
     tee_and_jeans, curls},
    {"Male_Adult_09", {.shoulders = 1.03f}, {.jaw = 0.98f, .cheeks = 0.97f, .nose = 1.1f, .skin = FAIR, .iris = 0x4b6a7c, .hair = 0x5b3c20},
     {0x4a5136, 0x353a27, 0x7a8458, 0xe7e3d8, 0x23252b, 0x191b20, 0x3b3e47, 0x3a2a1e, 0x4a3626, 0x1c1a18, 0xd8c9a8},
     bomber, quiff},
    {"Male_Adult_10", {.girth = 1.06f, .shoulders = 1.03f, .belly = 0.010f}, {.jaw = 1.10f, .cheeks = 1.04f, .nose_width = 1.15f, .neck = 1.08f, .brow_weight = 1.3f, .stubble = 1, .skin = TAN, .hair = 0x3a2c20, .cap = 0xd9731f},
     {0xd9731f, 0xa85414, 0xdfe6dc, 0x2f3d57, 0x4d4f45, 0x33352e, 0x6b6d60, 0x5a3f25, 0x6d4d2e, 0x2a2622, 0xc9b48a},
     worker, cap},
    {"Male_Adult_12", {.girth = 0.98f}, {.jaw = 0.97f, .nose = 0.95f, .skin = BROWN, .hair = 0x120d0a},
     {0x1d4f8c, 0x15396a, 0xf0f2f4, 0xf0f2f4, 0x1d4f8c, 0x15396a, 0xf0f2f4, 0xf0f2f4, 0x1d4f8c, 0xdfe3e8, 0xe9edf2},
     tracksuit, buzz_cut},
    {"Male_Adult_17", {.girth = 1.05f, .shoulders = 1.04f}, {.jaw = 1.05f, .chin = 1.1f, .brow = 1.15f, .neck = 1.08f, .brow_tilt = 0.25f, .stubble = 0.5f, .skin = TAN, .hair = 0x7a1f16},
     {0xe9e7e1, 0xb8b5ad, 0x2a2a2a, 0x2a2a2a, 0x5a5c42, 0x42442f, 0x7c7e5c, 0x1f1f22, 0x2c2c30, 0x141416, 0x8f8f92},
     sleeveless, mohawk},
    {"Male_Adult_18", {}, {.jaw = 1.0f, .cheeks = 1.03f, .nose_width = 1.12f, .lips = 1.2f, .skin = BROWN, .hair = 0x14100d},
     {0xd6a52b, 0x97711a, 0xefd27a, 0x2a2a2a, 0x2c3038, 0x20242b, 0x454b57, 0xece9e2, 0xd6a52b, 0xf2f0ea, 0x2a2a2a},
     padded, afro},
    {"Female_Adult_01", {.woman = true}, {.jaw = 0.90f, .chin = 0.85f, .nose = 0.85f, .nose_width = 0.88f, .lips = 1.25f, .brow = 0.7f, .neck = 0.86f, .ears = 0.9f, .eyes = 1.12f, .brow_weight = 0.8f, .lashes = 1, .skin = TAN, .iris = 0x4a5a2e, .hair = 0x1d1410, .lipstick = 0xd2706c},
     {0x7c3a6b, 0x572849, 0xb06a9c, 0xe9e6df, 0x77704f, 0x565138, 0x99916a, 0x26262a, 0x3a3a40, 0x18181a, 0xb8b09a},
     crop_jacket, ponytail},
    {"Female_Adult_04", {.woman = true, .girth = 0.99f}, {.jaw = 0.92f, .chin = 0.88f, .cheeks = 1.02f, .nose = 0.88f, .nose_width = 0.9f, .lips = 1.2f, .brow = 0.7f, .neck = 0.86f, .ears = 0.9f, .eyes = 1.1f, .brow_weight = 0.85f, .lashes = 1, .skin = FAIR, .iris = 0x4b6a7c, .hair = 0x6e3419, .lipstick = 0xdb7d74},
     {0x9fc0d8, 0x7a9cb6, 0xcfe0ec, 0xffffff, 0x2a2c36, 0x1e2028, 0x41444f, 0x2b2320, 0x3d322d, 0x1a1614, 0x2b2320},
     office_shirt, bob},
};
// clang-format on

}  // namespace

const std::vector<Person>& people() {
  return CAST;
}

}  // namespace zrv::assets
