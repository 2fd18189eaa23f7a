// Everything that can be tried on, side by side as the studio shows it.
#include "client/shop/cosmetics/studio.h"
#include "client/people/cosmetic_look.h"
#include "engine/ui/containers.h"
#include "sim/content.h"
#include "tools/gallery/gallery.h"

namespace zrv {
namespace {

struct Shown {
  std::string name;
  Exhibit exhibit;
};

GalleryPage sheet(const char* name, int columns, std::vector<Shown> (*list)(const ZrvCosmetics&)) {
  return {name, [=](const GallerySet& set) {
            const auto catalogue = std::make_shared<ZrvCosmetics>(set.services.files);
            set.ui.hear(set.ui.noticed, [catalogue](WindowNotice) {});
            auto& grid = set.ui.add<Grid>("Studios", columns);
            grid.fill_parent();
            grid.set_gap(Look::h_separation, 2.0f);
            grid.set_gap(Look::v_separation, 2.0f);
            for (const Shown& one : list(*catalogue)) {
              auto& studio = grid.add<ZrvStudio>(one.name, set.services, *catalogue);
              studio.expand_x();
              studio.expand_y();
              studio.show(one.exhibit);
            }
          }};
}

std::vector<Shown> guns(const ZrvCosmetics&) {
  std::vector<Shown> all;
  for (std::size_t i = 0; i < ZrvRules::MODELS.size(); ++i)
    if (const auto model = static_cast<Model>(i); ZrvRules::row(model).slot != Slot::special)
      all.push_back({std::string(text(model)), {.model = model}});
  return all;
}

std::vector<Shown> skins(const ZrvCosmetics& catalogue) {
  std::vector<Shown> all;
  for (const CatalogItem* item : catalogue.of_kind("weapon_skin")) {
    const auto bound = from_text<Model>(ZrvCosmetics::skin_model(item->id));
    const Model model = bound.value_or(Model::none) == Model::none ? Model::r_ak : *bound;
    all.push_back({item->id, {.model = model, .skin = item->id}});
  }
  return all;
}

std::vector<Shown> finishes(const ZrvCosmetics&) {
  std::vector<Shown> all;
  for (const std::string_view finish : ZrvCosmetics::FINISHES)
    for (const char* skin : {"skin_all_corner_gold", "skin_all_alleycat"})
      all.push_back(
          {std::string(finish),
           {.model = Model::r_m4, .skin = skin, .style = {.finish = std::string(finish), .tier = 3}}});
  return all;
}

std::vector<Shown> people(const ZrvCosmetics& catalogue, const char* kind) {
  std::vector<Shown> all;
  for (const CatalogItem* item : catalogue.of_kind(kind))
    if (const auto look = ZrvCosmeticLook::compose(catalogue, std::nullopt, {{item->slot, item->id}}))
      all.push_back({item->id, {.hero = false, .look = *look, .skin = "skin_all_corner_gold"}});
  return all;
}

}  // namespace

GalleryPages studio_pages() {
  return {sheet("studio_guns", 3, guns), sheet("studio_skins", 5, skins),
          sheet("studio_finishes", 4, finishes),
          sheet("studio_outfits", 4, [](const ZrvCosmetics& all) { return people(all, "outfit"); }),
          sheet("studio_characters", 4, [](const ZrvCosmetics& all) { return people(all, "character"); })};
}

}  // namespace zrv
