// Two sponsors who can be visited. Those of the game have no websites.
#pragma once

#include "tests/client/services.h"
#include "tests/sim/resource_folder.h"

namespace zrv {

struct SponsoredServices : TestServices {
  SponsoredServices() {
    ResourceFolder content;
    content.write("Content/brand-placements.json", R"({"brands": [
      {"id": "kites", "name": "Kites", "slogan": "Up.", "url": "https://kites.example/", "ui_logo": []},
      {"id": "tea", "name": "Tea", "slogan": "Hot.", "url": "https://tea.example/cup", "ui_logo": []}]})");
    brands = BrandCatalogue(content.resources(), features);
  }
};

}  // namespace zrv
