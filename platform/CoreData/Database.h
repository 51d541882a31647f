// An open SQLite file. Values are passed to queries as arguments: strings, dates, whole numbers or null.
#pragma once
#include <string>
#include <unordered_map>

#include "platform/Foundation/NSError.h"
#include "platform/Foundation/Time/NSDate.h"

struct sqlite3;
struct sqlite3_stmt;

inline constexpr char NSSQLiteErrorDomain[] = "NSSQLiteErrorDomain";  // most of its codes are SQLite's own

class Database {
 public:
  // Opens a file, or a database in memory if the path is empty. No other process can use the file until the database is
  // destroyed. Returns null and an error if the file can't be opened or written, or if it is damaged.
  static std::unique_ptr<Database> open(const std::string& path, Ref<NSError>* error);
  ~Database();

  // A prepared query. When it is destroyed, the database keeps the compiled statement for the next query with the same
  // text.
  class Query {
   public:
    Query(Database& database, std::string sql);
    Query(Query&&) = default;
    ~Query();
    Query& bind(const Object& value);  // sets the next argument
    Query& bind(int64_t value);
    bool next();  // moves to the next row; returns false after the last one, or if the query has failed
    // Each call returns the value of the row's next column, from left to right.
    int64_t integer();
    String text();  // null if the column is empty; the same applies to `date`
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
  static bool isFileDamaged(const NSError& error);
  // Returns whether a query has failed since the last call of `takeError`.
  bool hasFailed() const { return errorCode_ != 0; }
  Ref<NSError> takeError();

  bool inTransaction() const;
  bool beginTransaction() { return inTransaction() || execute("BEGIN IMMEDIATE"); }
  bool commitTransaction() { return !inTransaction() || execute("COMMIT"); }
  void rollback();
  // For a full disk: while this is on, transactions are kept in memory. They must be rolled back, not committed.
  void setInMemory(bool inMemory);
  bool isInMemory() const { return isInMemory_; }

 private:
  explicit Database(sqlite3* handle) : handle_(handle) {}
  bool checkResultCode(int code);

  sqlite3* handle_;
  std::unordered_map<std::string, sqlite3_stmt*> cachedStatements_;
  int errorCode_ = 0;
  bool isInMemory_ = false;
  std::string errorMessage_;
};
