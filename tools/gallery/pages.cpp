// Every page of the gallery.
#include "tools/gallery/gallery.h"

namespace zrv {

GalleryPages gallery_pages() {
  GalleryPages all;
  for (const GalleryPages& room : {control_pages(), menu_pages(), screen_pages(), shop_pages(), offer_pages(),
                                   studio_pages(), support_pages(), hud_pages()})
    all.insert(all.end(), room.begin(), room.end());
  return all;
}

}  // namespace zrv
