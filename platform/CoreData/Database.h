// An open SQLite file. Its queries take their values as arguments; texts, dates, numbers and nothing.
#pragma once
#include <string>
#include <unordered_map>

#include "platform/Foundation/NSError.h"
#include "platform/Foundation/Time/NSDate.h"

struct sqlite3;
struct sqlite3_stmt;

inline constexpr char NSSQLiteErrorDomain[] = "NSSQLiteErrorDomain";  // the codes are SQLite's own

class Database {
 public:
  // Without a path it lives in memory. Nobody else can open the file meanwhile. Null and an error when it can't be
  // opened, written to or trusted.
  static std::unique_ptr<Database> open(const std::string& path, Ref<NSError>* error);
  ~Database();

  // A prepared query. The database keeps it for the next one who asks the same.
  class Query {
   public:
    Query(Database& database, std::string sql);
    Query(Query&&) = default;
    ~Query();
    Query& bind(const Object& value);  // the next argument
    Query& bind(int64_t value);
    bool next();  // false after the last row, or when it failed
    // In order; each call answers the next column of the row.
    int64_t integer();
    String text();  // empty for nothing, as with dates
    Date date();

   private:
    struct StatementRecycler {
      Database* database;
      std::string sql;
      void operator()(sqlite3_stmt* statement) const;
    };
    std::unique_ptr<sqlite3_stmt, StatementRecycler> statement_;
    int bound_ = 0, column_ = 0;
  };

  bool execute(const std::string& sql);
  static bool isFileDamaged(const NSError& error);  // the file is no store any more
  // Whether something failed since the last error was taken.
  bool hasFailed() const { return failure_ != 0; }
  Ref<NSError> takeError();

  bool inTransaction() const;
  bool beginTransaction() { return inTransaction() || execute("BEGIN IMMEDIATE"); }
  bool commitTransaction() { return !inTransaction() || execute("COMMIT"); }
  void rollback();
  // From the next transaction on, nothing goes to the disk, which may be full. Such a one can only be taken back.
  void setInMemory(bool inMemory);
  bool isInMemory() const { return isInMemory_; }

 private:
  explicit Database(sqlite3* handle) : handle_(handle) {}
  bool recordResult(int code);

  sqlite3* handle_;
  std::unordered_map<std::string, sqlite3_stmt*> cachedStatements_;
  int failure_ = 0;
  bool isInMemory_ = false;
  std::string reason_;
};
