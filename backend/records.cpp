#include "backend/records.h"

#include <sqlite3.h>

#include "base/log.h"

namespace zrv {

namespace {

void bind_text(sqlite3_stmt* statement, int position, std::string_view text) {
  sqlite3_bind_text(statement, position, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
}

std::string column(sqlite3_stmt* statement, int position) {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement, position));
  return {text, static_cast<std::size_t>(sqlite3_column_bytes(statement, position))};
}

}  // namespace

// What is committed survives a power cut. Nothing is written before, so that no other step finds the disk
// full.
Records::Records(const std::string& file) {
  if (!check(sqlite3_open(file.c_str(), &database_)) ||
      !execute("PRAGMA journal_mode=WAL; PRAGMA synchronous=FULL; PRAGMA cache_spill=OFF;"
               "CREATE TABLE IF NOT EXISTS records(number INTEGER PRIMARY KEY, kind TEXT NOT NULL,"
               " id TEXT NOT NULL, record TEXT NOT NULL, UNIQUE(kind, id))")) {
    sqlite3_close(database_);
    database_ = nullptr;
    return;
  }
  find_ = prepare("SELECT record FROM records WHERE kind=? AND id=?");
  save_ = prepare(
      "INSERT INTO records(kind, id, record) VALUES(?, ?, ?) "
      "ON CONFLICT(kind, id) DO UPDATE SET record=excluded.record");
  remove_ = prepare("DELETE FROM records WHERE kind=? AND id=?");
  all_ = prepare("SELECT id, record FROM records WHERE kind=? ORDER BY number");
}

Records::~Records() {
  for (sqlite3_stmt* statement : {find_, save_, remove_, all_}) sqlite3_finalize(statement);
  sqlite3_close(database_);
}

sqlite3_stmt* Records::prepare(const char* sql) {
  sqlite3_stmt* statement = nullptr;
  sqlite3_prepare_v2(database_, sql, -1, &statement, nullptr);
  return statement;
}

bool Records::check(int result) {
  const bool good = result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE;
  if (!good) log_error("The backend's records: " + std::string(sqlite3_errmsg(database_)));
  return good;
}

bool Records::execute(const char* sql) {
  return check(sqlite3_exec(database_, sql, nullptr, nullptr, nullptr));
}

// True when there is a row. After a failure nothing more is done: it may have ended the transaction.
bool Records::step(sqlite3_stmt* statement) {
  if (!sound_) return false;
  const int result = sqlite3_step(statement);
  sound_ = check(result);
  return result == SQLITE_ROW;
}

Json Records::find(std::string_view kind, std::string_view id) {
  bind_text(find_, 1, kind);
  bind_text(find_, 2, id);
  Json record;
  if (step(find_)) record = parse_json(column(find_, 0)).value_or(Json());
  sqlite3_reset(find_);
  return record;
}

void Records::save(std::string_view kind, std::string_view id, const Json& record) {
  bind_text(save_, 1, kind);
  bind_text(save_, 2, id);
  bind_text(save_, 3, to_text(record));
  step(save_);
  sqlite3_reset(save_);
}

void Records::remove(std::string_view kind, std::string_view id) {
  bind_text(remove_, 1, kind);
  bind_text(remove_, 2, id);
  step(remove_);
  sqlite3_reset(remove_);
}

std::vector<std::pair<std::string, Json>> Records::all(std::string_view kind) {
  std::vector<std::pair<std::string, Json>> found;
  bind_text(all_, 1, kind);
  while (step(all_)) {
    found.emplace_back(column(all_, 0), parse_json(column(all_, 1)).value_or(Json()));
  }
  sqlite3_reset(all_);
  return found;
}

bool Records::begin() {
  sound_ = true;
  return execute("BEGIN IMMEDIATE");
}

bool Records::commit() {
  const bool stored = sound_ && execute("COMMIT");
  if (!stored && sqlite3_get_autocommit(database_) == 0) execute("ROLLBACK");
  return stored;
}

}  // namespace zrv
