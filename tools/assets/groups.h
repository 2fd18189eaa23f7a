// The asset groups. Each is a library in a folder of its own with one function that writes its files,
// a row in the table of main.cpp, and a zrv_asset_group call in its CMakeLists.txt that names them.
#pragma once

#include "assets/lib/output.h"

namespace zrv::assets {

void make_clips(Output& out);
void make_heroes(Output& out);
void make_people(Output& out);
void make_pictures(Output& out);
void make_props(Output& out);
void make_sounds(Output& out);
void make_street(Output& out);
void make_voices(Output& out);
void make_skins(Output& out);
void make_weapons(Output& out);

// Pictures to judge the assets by; not part of the game.
void armed_sheet(Output& out);
void clips_sheet(Output& out);
void looks_sheet(Output& out);
void people_sheet(Output& out);
void weapons_sheet(Output& out);

}  // namespace zrv::assets
