// Match results on their way to the backend: one file each, from the match's end until the backend has
// acknowledged it, whatever happens to the process in between.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "base/json_fwd.h"
#include "base/task.h"

namespace zrv {

class ZrvApiClient;
class ZrvContracts;

struct DeliveryReport {
  int acknowledged = 0;
  int pending = 0;    // will be tried again
  int conflicts = 0;  // damaged, or the backend has another result: for the operator to settle

  bool settled() const { return pending == 0 && conflicts == 0; }
};

class ZrvResultOutbox {
 public:
  ZrvResultOutbox(const ZrvContracts& contracts, std::filesystem::path directory)
      : contracts_(contracts), directory_(std::move(directory)) {}

  // Takes a ResultSubmission. True when it is safely stored, also when it was before; a stored result is
  // never replaced by another one of the same match.
  bool enqueue(const Json& result) const;
  // Nothing when the folder can't be read.
  std::optional<std::vector<std::filesystem::path>> scan() const;
  bool has_pending() const;

  // `api` and this outbox must outlive the task.
  Task<DeliveryReport> flush(ZrvApiClient& api, std::string server_token) const;

 private:
  enum class Delivery { acknowledged, pending, conflict };
  Task<Delivery> deliver(ZrvApiClient& api, std::string server_token, std::filesystem::path file) const;

  const ZrvContracts& contracts_;
  std::filesystem::path directory_;
};

}  // namespace zrv
