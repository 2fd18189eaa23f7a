// What players write to the team. It is on the device before it is sent, and leaves it only when the backend
// has stored or refused it: a report outlives lost connections, crashes and full disks.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/signal.h"
#include "base/task.h"

namespace zrv {

class Files;
class MainLoop;
class Player;
class ZrvVersion;
struct ApiResponse;

// Where somebody was when he wrote.
struct FeedbackContext {
  std::string mode;
  std::string map;
  std::string screen;
};

class ZrvFeedbackQueue {
 public:
  static constexpr std::string_view FILE = "feedback-queue.json";
  static constexpr std::size_t MIN_TEXT = 10, MAX_TEXT = 2000;  // characters, without spaces around them
  static constexpr std::int64_t RETRY_MS = 60000;

  struct Item {
    std::string key;  // the same in every try, so that it is stored once
    Json body;
    std::string queued_at;
    std::int64_t attempts = 0;
  };

  // All of it outlives the queue. `files` are the player's.
  ZrvFeedbackQueue(MainLoop& loop, Files& files, Player& player);

  static bool valid_text(std::string_view text);
  static Json build_request(const ZrvVersion& version, std::string_view kind, std::string_view area,
                            std::string_view text, const FeedbackContext& context);

  // Answers its key. What could not be saved is sent all the same, as long as the game runs.
  std::string enqueue(Json body);
  // Sends what it can. Nothing happens without a session, or while it runs already.
  Task<> flush();

  const std::vector<Item>& items() const { return items_; }
  bool has(std::string_view key) const;
  bool saved() const { return saved_; }                        // whether the file holds all of them
  const std::string& last_code() const { return last_code_; }  // of the last answer

  Signal<> changed;
  Signal<std::string, std::string> delivered;  // key, the backend's id
  Signal<std::string, std::string> rejected;   // key, code

 private:
  enum class Fate { delivered, refused, skipped, waits };

  void load();
  void save();
  bool may_send() const;
  Task<> deliver();
  Task<Fate> send(std::string key);
  void remove(std::string_view key);
  Task<> retry_for_ever();

  MainLoop& loop_;
  Files& files_;
  Player& player_;
  std::vector<Item> items_;  // oldest first
  std::string last_code_;
  bool saved_ = true;
  bool flushing_ = false;
  Tasks tasks_;
};

}  // namespace zrv
