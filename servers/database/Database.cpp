#include "servers/database/Database.h"

#include <sqlite3.h>

#include <filesystem>

#include "engine/core/Utf8.h"

static std::string nameOf(sqlite3* database) {
  const char* file = sqlite3_db_filename(database, "main");
  return file && *file ? file : "database";
}

void Database::fail(const char* what) const {
  const std::string text = nameOf(m_Database) + ": " + sqlite3_errmsg(m_Database) + " in " + what;
  const int code = sqlite3_errcode(m_Database);
  if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) throw DamagedDatabase(text);
  throw std::runtime_error(text);
}

// SQLite's own lower() knows only the letters of English: it takes "Über" and "über" for two words.
static std::string lower(const char* text) {
  std::u32string letters = engine::characters(text);
  if (engine::utf8(letters) != text) return text;  // the text isn't proper UTF-8
  for (char32_t& letter : letters) letter = engine::lowerCase(letter);
  return engine::utf8(letters);
}

Database::Database(const std::string& file, int flags) {
  if (sqlite3_open_v2(file.empty() ? ":memory:" : file.c_str(), &m_Database, flags, nullptr) != SQLITE_OK) {
    std::string why = sqlite3_errmsg(m_Database);
    sqlite3_close(m_Database);
    throw std::runtime_error(file + ": " + why);
  }
  // If somebody has put a backup in the file's place, the -wal beside it may still belong to the former file. So
  // closing doesn't write it into the database until that has been checked.
  sqlite3_db_config(m_Database, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
  sqlite3_busy_timeout(m_Database, 5000);
  const auto answer = [](sqlite3_context* call, int, sqlite3_value** values) {
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(values[0]));
    if (text) sqlite3_result_text(call, lower(text).c_str(), -1, SQLITE_TRANSIENT);
  };
  sqlite3_create_function(m_Database, "lower", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, answer, nullptr,
                          nullptr);
}

Database::Database(const std::string& file, const std::string& table)
    : Database(file, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE) {
  check(table);
  using enum std::filesystem::perms;
  // Only the owner may read the file, its -wal and its -shm: players' sessions are in them.
  std::error_code notOurs;
  for (const char* part : {"", "-wal", "-shm"})
    if (!file.empty()) std::filesystem::permissions(file + part, owner_read | owner_write, notOurs);
  sqlite3_db_config(m_Database, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 0, nullptr);
  run("PRAGMA journal_mode = WAL");
  run("PRAGMA synchronous = NORMAL");
  if (!table.empty()) run(("CREATE TABLE IF NOT EXISTS " + table).c_str());
}

Database Database::reader(const std::string& file) { return Database(file, SQLITE_OPEN_READONLY); }

void Database::check(const std::string& table) {
  // Without this check, damage would show only when a player asks for what is damaged, and he would read that the
  // server can't be reached.
  if (const std::string fault = value("PRAGMA quick_check(1)"); fault != "ok")
    throw DamagedDatabase(nameOf(m_Database) + ": " + fault);
  const std::string name = table.substr(0, table.find(' '));
  const bool isNew = value("SELECT name FROM sqlite_master").empty();
  if (!isNew && !name.empty() && value("SELECT name FROM sqlite_master WHERE name = ?", {name}).empty())
    throw DamagedDatabase(nameOf(m_Database) + ": it has no table " + name);
}

Database::~Database() {
  for (auto& [sql, statement] : m_Statements) sqlite3_finalize(statement);
  sqlite3_close(m_Database);
}

Database::Change::~Change() {
  if (!m_IsKept) try {
      m_Database.run("ROLLBACK TO change");
      m_Database.run("RELEASE change");
    } catch (const std::runtime_error&) {  // no such savepoint: on a full disk SQLite takes all back by itself
    }
}

sqlite3_stmt* Database::prepared(const char* sql) {
  auto known = m_Statements.find(sql);
  if (known != m_Statements.end()) return known->second;
  sqlite3_stmt* statement = nullptr;
  if (sqlite3_prepare_v2(m_Database, sql, -1, &statement, nullptr) != SQLITE_OK) fail(sql);
  return m_Statements[sql] = statement;
}

std::vector<Database::Row> Database::rows(const char* sql, const Row& values) {
  sqlite3_stmt* statement = prepared(sql);
  for (size_t i = 0; i < values.size(); i++)
    sqlite3_bind_text(statement, int(i) + 1, values[i].data(), int(values[i].size()), SQLITE_TRANSIENT);
  std::vector<Row> found;
  int step;
  while ((step = sqlite3_step(statement)) == SQLITE_ROW) {
    Row& row = found.emplace_back();
    for (int i = 0; i < sqlite3_column_count(statement); i++) {
      auto text = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
      row.emplace_back(text ? text : "", size_t(sqlite3_column_bytes(statement, i)));
    }
  }
  sqlite3_reset(statement);
  if (step != SQLITE_DONE) fail(sql);
  return found;
}

std::string Database::value(const char* sql, const Row& values) {
  auto found = rows(sql, values);
  return found.empty() ? "" : found[0][0];
}
