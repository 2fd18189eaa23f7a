#include "net/web_session_backend.h"

#ifdef __EMSCRIPTEN__
#include <emscripten.h>

#include <cstdlib>

// clang-format off
// To be freed by the caller; null without an answer.
EM_JS(char*, zrv_page_request, (const char* operation, const char* text), {
  try {
    const answer = self.ZrvSessionStorage.request(UTF8ToString(operation), UTF8ToString(text));
    return typeof answer === "string" ? allocateUTF8(answer) : 0;
  } catch (error) {
    return 0;
  }
});
// clang-format on
#endif

namespace zrv {

namespace {

constexpr std::size_t MAX_ANSWER_BYTES = 65536;

// The value of a sound answer.
std::optional<std::string> read_answer(const std::string& answer, bool loading) {
  const Json record = answer.size() <= MAX_ANSWER_BYTES ? parse_json(answer).value_or(Json()) : Json();
  if (!has_only_keys(record, {"ok", "value"}) || read_bool(field(record, "ok")) != true) return std::nullopt;
  return read_text(field(record, "value"), 0, loading ? WebSessionBackend::MAX_RECORD_BYTES : 0);
}

}  // namespace

// One bad answer ends all trust in the page.
std::optional<std::string> WebSessionBackend::ask(const std::string& operation, const std::string& text) {
  const std::optional<std::string> answer = request_ ? request_(operation, text) : std::nullopt;
  std::optional<std::string> value = answer ? read_answer(*answer, operation == "load") : std::nullopt;
  failed_ |= !value;
  return value;
}

bool WebSessionBackend::save_session(const std::string& text) {
  return !failed_ && text.size() <= MAX_RECORD_BYTES && ask("save", text).has_value();
}

std::string WebSessionBackend::load_session() {
  return failed_ ? "" : ask("load", "").value_or("");
}

void WebSessionBackend::clear_session() {
  static_cast<void>(ask("clear", ""));
}

WebSessionBackend::Request page_request() {
#ifdef __EMSCRIPTEN__
  return [](const std::string& operation, const std::string& text) -> std::optional<std::string> {
    char* answer = zrv_page_request(operation.c_str(), text.c_str());
    if (!answer) return std::nullopt;
    std::string copy = answer;
    std::free(answer);
    return copy;
  };
#else
  return {};
#endif
}

}  // namespace zrv
