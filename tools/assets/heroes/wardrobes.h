// What each hero's clothes are made of: a fabric for each tone of his costume, in the order of `Tone`.
#pragma once

#include "assets/heroes/fabric.h"

namespace zrv::assets {

// clang-format off
//  below all, top: plain, dark, light; what is under it
//  trousers: plain, dark, light; shoes: plain, light
//  soles, laces, metal, belt, lamps
inline constexpr Wardrobe ASHLINE{{
    {0x2a211d, LEATHER}, {0xf2ece6, CLOTH, 1}, {0xa8a8a8, CLOTH, 1}, {0xcfc4b4, 0.57f}, {0x241c19, LEATHER},
    {0x4b4440, CLOTH}, {0x3d312b, LEATHER}, {0x666a73, CLOTH}, {0x3b291d, LEATHER}, {0x171211, CLOTH},
    {0x1c1c1e, LEATHER}, {0x8a7a60, CLOTH}, {0x9a938c, STEEL}, {0x6b4528, LEATHER}, {0xff5510, LIGHT},
}};
inline constexpr Wardrobe BRICKLINE{{
    {0x2a211d, LEATHER}, {0xffffff, CLOTH, 1}, {0xb0a8a0, CLOTH, 1}, {0xffffff, ENAMEL, 1}, {0x2c2421, LEATHER},
    {0x4a4844, CLOTH}, {0x33363d, CLOTH}, {0x666a73, CLOTH}, {0x6a4426, LEATHER}, {0x5a4634, LEATHER},
    {0x1c1c1e, LEATHER}, {0xc8a050, CLOTH}, {0xb4b8bd, STEEL}, {0x70452a, LEATHER}, {0xffc46a, LIGHT},
}};
inline constexpr Wardrobe MURAL{{
    {0x2a211d, LEATHER}, {0xe8e0e4, CLOTH, 1}, {0x2b2a30, LEATHER}, {0xf3d552, CLOTH}, {0x2c2628, LEATHER},
    {0x55565c, CLOTH}, {0x33363d, CLOTH}, {0x666a73, CLOTH}, {0x3c3440, LEATHER}, {0xb52e81, LEATHER},
    {0xe8e2d4, LEATHER}, {0xf8df61, CLOTH}, {0xb4b8bd, STEEL}, {0x3a3330, LEATHER}, {0xf8df61, LIGHT},
}};
inline constexpr Wardrobe NIGHTSHIFT{{
    {0x1a1c22, LEATHER}, {0xffffff, CLOTH, 1}, {0x5a5f6a, CLOTH}, {0x8b6f4a, CLOTH}, {0x1e1c20, LEATHER},
    {0x474b57, CLOTH}, {0x33363d, CLOTH}, {0x666a73, CLOTH}, {0x3a2820, LEATHER}, {0x5a4634, LEATHER},
    {0x1c1c1e, LEATHER}, {0x8a7a60, CLOTH}, {0xb4b8bd, STEEL}, {0x6b4528, LEATHER}, {0x77e4e8, LIGHT},
}};
inline constexpr Wardrobe SWITCHYARD{{
    {0x2a211d, LEATHER}, {0xffffff, CLOTH, 1}, {0xb8c840, CLOTH}, {0x7a4a34, ENAMEL}, {0x2c2a26, LEATHER},
    {0x52524a, CLOTH}, {0x33363d, CLOTH}, {0xd9cdb2, ENAMEL}, {0x49331f, LEATHER}, {0x5a4634, LEATHER},
    {0x1c1c1e, LEATHER}, {0x8a7a60, CLOTH}, {0xc08a50, STEEL}, {0x5a3d24, LEATHER}, {0x58b020, LIGHT},
}};
inline constexpr Wardrobe UNDERTOW{{
    {0x2a211d, LEATHER}, {0xf0f0f0, LEATHER, 1}, {0xa8a8a8, LEATHER, 1}, {0xc9944e, STEEL}, {0x2b2522, LEATHER},
    {0x8a8a8a, LEATHER, 1}, {0x33363d, CLOTH}, {0x666a73, CLOTH}, {0x4a3a2a, LEATHER}, {0x5a4634, LEATHER},
    {0x6a6a68, STEEL}, {0x8a7a60, CLOTH}, {0xb4b8bd, STEEL}, {0x7a5230, LEATHER}, {0x3f9fae, LIGHT},
}};
// clang-format on

}  // namespace zrv::assets
