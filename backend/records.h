// The backend's memory: JSON records by kind and id in one SQLite file.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/json.h"

struct sqlite3;
struct sqlite3_stmt;

namespace zrv {

class Records {
 public:
  // ":memory:" keeps nothing. Nothing works when the file can't be opened; see open().
  explicit Records(const std::string& file);
  ~Records();
  Records(const Records&) = delete;
  Records& operator=(const Records&) = delete;

  bool open() const { return database_ != nullptr; }

  // Null when there is none.
  Json find(std::string_view kind, std::string_view id);
  void save(std::string_view kind, std::string_view id, const Json& record);
  void remove(std::string_view kind, std::string_view id);
  // Id and record, oldest first.
  std::vector<std::pair<std::string, Json>> all(std::string_view kind);

  // What happens between these reaches the file whole or not at all. False: nothing is stored, and after a
  // refused begin() nothing may be changed.
  bool begin();
  bool commit();

 private:
  sqlite3_stmt* prepare(const char* sql);
  bool check(int result);
  bool execute(const char* sql);
  bool step(sqlite3_stmt* statement);

  sqlite3* database_ = nullptr;
  bool sound_ = true;  // nothing has failed since begin()
  sqlite3_stmt* find_ = nullptr;
  sqlite3_stmt* save_ = nullptr;
  sqlite3_stmt* remove_ = nullptr;
  sqlite3_stmt* all_ = nullptr;
};

}  // namespace zrv
