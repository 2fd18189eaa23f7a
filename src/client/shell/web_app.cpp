#include "client/shell/web_app.h"

#include "client/input/web_input_router.h"
#include "client/quality/web_visual_assets.h"
#include "net/web_session_backend.h"

namespace zrv::WebApp {

const std::string_view WEB_API_BASE = ZRV_WEB_API_BASE;

std::unique_ptr<ZrvInputRouter> make_input_router(Window& window, const Features& features) {
  const auto captured = [&window] { return window.pointer_captured(); };
  if (!features.web) return std::make_unique<ZrvInputRouter>(window.input(), captured, features.mobile);
  return std::make_unique<ZrvWebInputRouter>(window.input(), captured,
                                             [&window](bool capture) { window.capture_pointer(capture); });
}

ZrvVisualAssets& add_visual_assets(Node& scene, const Services& services, Renderer* renderer,
                                   const Environment& air) {
  if (services.features.web) return scene.add<ZrvWebVisualAssets>(services, renderer, air);
  return scene.add<ZrvVisualAssets>(services, renderer, air);
}

std::unique_ptr<SessionStorage> make_session_storage(const Files& files, const Features& features) {
  if (features.web) return std::make_unique<WebSessionBackend>(page_request());
  return std::make_unique<FileSessionStorage>(files);
}

ClientConfig read_config(const Resources& files, const Features& features) {
  if (features.web) return {.api_url = std::string(WEB_API_BASE)};
  return load_client_config(files, features);
}

void guard_refreshes(Possessions& own) {
  own.api.refresh_checkpoint_required = true;
  own.api.refresh_checkpoint_guard = [&own](const std::string& key) {
    const Player& player = *own.player;
    return player.session && player.identity_persisted && !key.empty() &&
           own.api.refresh_request_key() == key &&
           own.session_store.load_refresh_key(own.api.base_url()) == key;
  };
}

void PageState::publish(bool in_match) {
  const std::string now = in_match ? "true" : "false";
  if (std::exchange(published_in_match_, now) == now) return;
  mark_("data-zrv-in-match", now);
  if (in_match) mark_("data-zrv-result", "");
}

void PageState::publish_result(Team winner) {
  publish(false);
  mark_("data-zrv-result", std::string(text(winner)));
}

}  // namespace zrv::WebApp
