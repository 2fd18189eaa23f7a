// What the browser build is made of where it differs from the others, beside its screens. `features.web`
// decides.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "client/input/input_router.h"
#include "client/player/possessions.h"
#include "client/quality/visual_assets.h"
#include "engine/window/window.h"

namespace zrv::WebApp {

// The backend of the browser build, where players have no file that names one.
extern const std::string_view WEB_API_BASE;

std::unique_ptr<ZrvInputRouter> make_input_router(Window& window, const Features& features);
ZrvVisualAssets& add_visual_assets(Node& scene, const Services& services, Renderer* renderer,
                                   const Environment& air);

std::unique_ptr<SessionStorage> make_session_storage(const Files& files, const Features& features);
ClientConfig read_config(const Resources& files, const Features& features);
// A page may be gone at any time: a refresh of the session is sent once the page holds its key.
void guard_refreshes(Possessions& own);

// Tells the page around the game how things stand, by attributes of its body.
class PageState {
 public:
  using Mark = std::function<void(const std::string& attribute, const std::string& value)>;
  explicit PageState(Mark mark) : mark_(std::move(mark)) {}

  // "data-zrv-in-match" is "true" or "false". A new match takes away the last one's result.
  void publish(bool in_match);
  // "data-zrv-result" is "red", "blue" or "none".
  void publish_result(Team winner);

 private:
  const Mark mark_;
  std::string published_in_match_;
};

}  // namespace zrv::WebApp
