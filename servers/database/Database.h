#pragma once
// An SQLite database in a file. What was written to it survives a crash of the program.
//
//   database.run("INSERT INTO players VALUES (?, ?)", {id, record});
//   for (auto& row : database.rows("SELECT id FROM players WHERE token = ?", {token})) use(row[0]);

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

struct DamagedDatabase : std::runtime_error {
  using std::runtime_error::runtime_error;
};

class Database {
 public:
  using Row = std::vector<std::string>;
  // A new file gets the table ("notes (text TEXT)"). A file that is damaged, or has tables but not this one, is refused
  // and stays as it is: DamagedDatabase. If `file` is empty, the tables are kept in memory only, and are gone with this
  // object.
  explicit Database(const std::string& file, const std::string& table = "");
  static Database reader(const std::string& file);  // only reads, also while others write; the file must exist
  ~Database();
  Database(const Database&) = delete;

  void run(const char* sql, const Row& values = {}) { rows(sql, values); }
  std::vector<Row> rows(const char* sql, const Row& values = {});
  std::string value(const char* sql, const Row& values = {});  // the first column of the first row, or empty

  // All changes made while a Change lives are taken back, unless keep() is called. One Change may be made inside
  // another.
  class Change {
   public:
    explicit Change(Database& database) : m_Database(database) { m_Database.run("SAVEPOINT change"); }
    ~Change();
    void keep() {  // call it last; std::runtime_error, if the changes can't be written
      m_Database.run("RELEASE change");
      m_IsKept = true;
    }

   private:
    Database& m_Database;
    bool m_IsKept = false;
  };

 private:
  Database(const std::string& file, int flags);
  void check(const std::string& table);
  sqlite3_stmt* prepared(const char* sql);
  [[noreturn]] void fail(const char* what) const;
  sqlite3* m_Database = nullptr;
  std::map<std::string, sqlite3_stmt*, std::less<>> m_Statements;
};
