// What an item of the catalogue looks like, in a few colours beside its name.
#pragma once

namespace zrv {

class Control;
struct CatalogItem;

// Nothing for what has no colours.
void add_swatch(Control& row, const CatalogItem& item);

}  // namespace zrv
