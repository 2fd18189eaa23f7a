#include "client/update/update_check.h"

#include <utility>

#include "base/utf8.h"
#include "client/device/version.h"
#include "client/update/update_manifest.h"

namespace zrv {
namespace {

constexpr int OK = 200;
constexpr std::size_t MAX_VERSION = 64;  // characters

}  // namespace

Task<> ZrvUpdateCheck::check(bool force) {
  if (!running_) {
    if (done_ && !force) co_return;
    running_ = true;
    tasks_.run(fetch());
  }
  if (running_) co_await checked;
}

Task<> ZrvUpdateCheck::fetch() {
  fetched_ = false;
  HttpRequest request;
  request.url = ZrvUpdateManifest::LATEST_URL;
  request.headers = {"Accept: application/json"};
  request.timeout_ms = 8000;
  request.max_answer = 16384;
  const HttpResponse response = co_await send_(std::move(request));
  running_ = false;
  done_ = true;
  fetched_ = response.status == OK;
  if (fetched_) apply(parse_json(response.body).value_or(Json()));
  checked.emit(available_);
}

void ZrvUpdateCheck::apply(Json manifest) {
  manifest_ = std::move(manifest);
  available_ = running_version_.newer_available(manifest_);
  latest_version_ = first_characters(read_text(field(manifest_, "version")).value_or(""), MAX_VERSION);
}

}  // namespace zrv
