// The player's backend session across runs: tokens, the way back into a room or match, and choices that
// belong to the account. One text in the platform's secure storage.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "base/clock.h"
#include "base/files.h"
#include "base/json.h"

namespace zrv {

class ZrvContracts;

// Where the text lies: in a platform's secure store, or in a file (FileSessionStorage).
class SessionStorage {
 public:
  virtual ~SessionStorage() = default;
  virtual bool save_session(const std::string& text) = 0;
  virtual std::string load_session() = 0;  // empty when there is none
  virtual void clear_session() = 0;
  virtual bool encrypted() const { return false; }
};

// A file of its owner's only.
class FileSessionStorage : public SessionStorage {
 public:
  explicit FileSessionStorage(Files files) : files_(std::move(files)) {}
  bool save_session(const std::string& text) override;
  std::string load_session() override;
  void clear_session() override;

 private:
  Files files_;
};

// Keeps the text as long as the program runs: for tests and players without a window.
struct MemorySessionStorage : SessionStorage {
  bool save_session(const std::string& saved) override {
    text = saved;
    return true;
  }
  std::string load_session() override { return text; }
  void clear_session() override { text.clear(); }
  std::string text;
};

// Sent with the request for a guest account, so that a repeated one makes no second account.
struct GuestBootstrap {
  std::string installation_nonce;
  std::string request_key;
};

// Where the player was. Ids are empty or UUIDs.
struct NavigationHint {
  std::string room_id;
  std::string allocation_id;
  std::string match_id;       // only with an allocation
  std::int64_t saved_at = 0;  // Unix seconds
  bool cancel_requested = false;
};

struct StoredSession {
  Json session;  // SessionDto; null while a guest account is being made
  std::string refresh_request_key;
  std::optional<GuestBootstrap> guest_bootstrap;
  std::optional<NavigationHint> navigation;
  std::optional<bool> measurement_choice;

  std::string player_id() const;
};

// `origin` is the address of the backend that issued the session: for another one it does not exist.
class ZrvSessionStore {
 public:
  static constexpr std::size_t MAX_BYTES = 8192;

  // Without `storage` nothing is kept, and online play can't begin.
  ZrvSessionStore(SessionStorage* storage, const ZrvContracts& contracts, const Clock& clock)
      : storage_(storage), contracts_(contracts), clock_(clock) {}

  bool available() const { return storage_ != nullptr; }
  bool encrypted() const { return storage_ && storage_->encrypted(); }
  // Nothing when the text is missing, damaged, too large or of another origin. A bad hint or choice is
  // dropped alone.
  std::optional<StoredSession> load_record(std::string_view origin) const;
  Json load_session(std::string_view origin) const;
  std::string load_refresh_key(std::string_view origin) const;
  bool load_measurement_choice(std::string_view origin) const;

  // Another player than before loses the hint and the choice of the last one.
  bool save_session(std::string_view origin, const Json& session, const std::string& refresh_key = "");
  bool save_navigation(std::string_view origin, NavigationHint hint);
  bool save_measurement_choice(std::string_view origin, bool enabled);
  // The bootstrap that is stored already wins over a new nonce. Nothing when there is a session.
  std::optional<GuestBootstrap> prepare_guest(std::string_view origin, const std::string& installation_nonce);
  void clear();

 private:
  bool write(std::string_view origin, const StoredSession& record);

  SessionStorage* storage_;
  const ZrvContracts& contracts_;
  const Clock& clock_;
};

}  // namespace zrv
