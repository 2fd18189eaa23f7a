#include "client/shop/arsenal_panel.h"

#include <string_view>

#include "base/table.h"
#include "engine/text/text_catalog.h"
#include "engine/ui/containers.h"
#include "sim/match/match.h"

namespace zrv {
namespace {

struct Row {
  std::string_view id, name;
  bool heavy;
};

void add_weapon(Control& list, const ZrvArsenalPanel::Parts& parts, const Row& row) {
  const ZrvTextCatalog& texts = parts.services.texts;
  const std::string text = texts.message(row.name) + (row.heavy ? texts.message(" · heavy") : "");
  Button& button = parts.frame.button(list, text, [parts, id = row.id] {
    if (parts.match.spawn_weapon(id)) parts.close_match_menu();
  });
  button.set_name("Arsenal_" + std::string(row.id));
  button.tags.set("arsenal_weapon", std::string(row.id));
}

}  // namespace

void ZrvArsenalPanel::add_to(Control& box, const Parts& parts) {
  Button& toggle = parts.frame.button(
      box, parts.expanded ? "Arsenal · hide weapons" : "Arsenal · spawn any weapon", [parts] {
        parts.expanded = !parts.expanded;
        parts.populate("ArsenalToggle");
      });
  toggle.set_name("ArsenalToggle");
  toggle.tooltip =
      parts.services.texts.message("Super admin, practice only: equip any weapon, heavy weapons included.");
  if (!parts.expanded) return;
  auto& list = box.add<VBox>("ArsenalPanel");
  list.expand_x();
  for (std::size_t i = 0; i < ZrvRules::MODELS.size(); ++i) {
    const ModelRow& model = ZrvRules::row(static_cast<Model>(i));
    add_weapon(list, parts, {text(static_cast<Model>(i)), model.name, model.slot == Slot::special});
  }
  add_weapon(list, parts, {"mounted_mg", "Mounted MG", true});
}

}  // namespace zrv
