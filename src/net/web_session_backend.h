// The session record in a browser, where the page around the game keeps it.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "net/session_store.h"

namespace zrv {

class WebSessionBackend : public SessionStorage {
 public:
  static constexpr std::size_t MAX_RECORD_BYTES = ZrvSessionStore::MAX_BYTES;

  // Asks the page to "save", "load" or "clear"; nothing when it gives no answer.
  using Request =
      std::function<std::optional<std::string>(const std::string& operation, const std::string& text)>;
  explicit WebSessionBackend(Request request) : request_(std::move(request)) {}

  bool save_session(const std::string& text) override;
  std::string load_session() override;
  void clear_session() override;

 private:
  std::optional<std::string> ask(const std::string& operation, const std::string& text);

  const Request request_;
  bool failed_ = false;  // for the rest of the run
};

// To the page's `ZrvSessionStorage`. Null where there is no page.
WebSessionBackend::Request page_request();

}  // namespace zrv
