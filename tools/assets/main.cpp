// zrv_assets GROUP RESOURCE_FOLDER writes the files of one asset group.
#include <cstdio>
#include <string_view>

#include "assets/groups.h"

namespace {

using namespace zrv::assets;

// clang-format off
constexpr struct {
  std::string_view name;
  void (*make)(Output& out);
} GROUPS[] = {
    {"clips", make_clips},
    {"heroes", make_heroes},
    {"people", make_people},
    {"skins", make_skins},
    {"pictures", make_pictures},
    {"props", make_props},
    {"sounds", make_sounds},
    {"street", make_street},
    {"voices", make_voices},
    {"weapons", make_weapons},
    {"armed_sheet", armed_sheet},
    {"clips_sheet", clips_sheet},
    {"looks_sheet", looks_sheet},
    {"people_sheet", people_sheet},
    {"weapons_sheet", weapons_sheet},
};
// clang-format on

}  // namespace

int main(int argc, char** argv) {
  if (argc == 3)
    for (const auto& group : GROUPS)
      if (group.name == argv[1]) {
        Output out(argv[2]);
        group.make(out);
        return out.failed() ? 1 : 0;
      }
  std::fputs("usage: zrv_assets GROUP RESOURCE_FOLDER\ngroups:", stderr);
  for (const auto& group : GROUPS) std::fprintf(stderr, " %s", group.name.data());
  std::fputs("\n", stderr);
  return 2;
}
