#include "client/offers/debug_platform.h"

#include <utility>

#include "base/base64.h"

namespace zrv {

void DebugPlatform::open(Sheet sheet) {
  sheet_ = std::move(sheet);
  sheet_changed.emit();
  share_outcome.emit("presented");
}

void DebugPlatform::share_png(const std::string& base64, const std::string& text) {
  auto picture = from_base64(base64);
  if (picture)
    open({std::move(*picture), text});
  else
    share_outcome.emit("failed");
}

void DebugPlatform::share_invite(const std::string& room_code) {
  open({"", "Zorvane - Room " + room_code});
}

void DebugPlatform::close() {
  sheet_.reset();
  sheet_changed.emit();
  platform_resumed.emit();
}

}  // namespace zrv
