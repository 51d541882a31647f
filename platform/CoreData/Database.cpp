#include "platform/CoreData/Database.h"

#include <fcntl.h>
#include <sqlite3.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/Runtime/Values/NSString.h"
#include "platform/Runtime/Values/NSValue.h"

namespace {

// IN conditions with lists of different lengths need different statements, so there may be many.
constexpr size_t maxCachedStatements = 100;

// Creates the file if necessary, and lets only its owner read and write it. SQLite gives its journal the same
// permissions.
bool makePrivate(const std::string& path) {
  int file = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (file < 0) return false;
  bool done = !fchmod(file, 0600);
  ::close(file);
  return done;
}

}  // namespace

std::unique_ptr<Database> Database::open(const std::string& path, Ref<NSError>* error) {
  if (!path.empty() && !makePrivate(path)) {
    NSError::reportFileError(error, errno, path);
    return nullptr;
  }
  sqlite3* handle = nullptr;
  int code = sqlite3_open_v2(path.empty() ? ":memory:" : path.c_str(), &handle,
                             SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX, nullptr);
  std::unique_ptr<Database> database(new Database(handle));
  // From the first write on, no other process can use the file. It stays intact if this process dies at any moment.
  bool usable = database->checkResultCode(code) && database->execute("PRAGMA locking_mode=EXCLUSIVE") &&
                database->execute("PRAGMA journal_mode=TRUNCATE") && database->execute("PRAGMA synchronous=FULL") &&
                database->execute("PRAGMA temp_store=MEMORY") && database->beginTransaction() &&
                database->commitTransaction();
  if (usable) {
    Query check(*database, "PRAGMA integrity_check(1)");  // "quick_check" would ignore damaged indexes
    auto found = check.next() ? check.text() : String();
    if (!found || !found->isEqualToString("ok")) usable = database->checkResultCode(SQLITE_CORRUPT);
  }
  if (usable) return database;
  if (error) *error = database->takeError();
  return nullptr;
}
Database::~Database() {
  for (auto& [sql, statement] : cachedStatements_) sqlite3_finalize(statement);
  sqlite3_close(handle_);
}

bool Database::checkResultCode(int code) {
  if (code == SQLITE_OK || code == SQLITE_ROW || code == SQLITE_DONE) return true;
  errorCode_ = code & 0xff;
  errorMessage_ = code == sqlite3_errcode(handle_) ? sqlite3_errmsg(handle_) : sqlite3_errstr(code);
  return false;
}
Ref<NSError> Database::takeError() {
  auto error = make<NSError>(NSSQLiteErrorDomain, std::exchange(errorCode_, 0),
                             dictionaryOf({{NSLocalizedDescriptionKey, errorMessage_}}));
  return error;
}

bool Database::isFileDamaged(const NSError& error) {
  return error.domain()->isEqualToString(NSSQLiteErrorDomain) &&
         (error.code() == SQLITE_CORRUPT || error.code() == SQLITE_NOTADB);
}

bool Database::execute(const std::string& sql) {
  Query query(*this, sql);
  while (query.next()) {
  }
  return !hasFailed();
}
bool Database::inTransaction() const { return !sqlite3_get_autocommit(handle_); }
void Database::rollback() {
  if (inTransaction()) sqlite3_exec(handle_, "ROLLBACK", nullptr, nullptr, nullptr);
}
void Database::setInMemory(bool inMemory) {
  // This query makes SQLite undo what a failed transaction has left in the journal file.
  if (isInMemory_ == inMemory || !execute("SELECT count(*) FROM sqlite_master")) return;
  isInMemory_ = inMemory;
  execute("PRAGMA journal_mode=OFF");  // closes the journal file, which SQLite would otherwise continue to use
  execute(inMemory ? "PRAGMA journal_mode=MEMORY" : "PRAGMA journal_mode=TRUNCATE");
  execute(inMemory ? "PRAGMA cache_spill=OFF" : "PRAGMA cache_spill=ON");
}

// ---- queries

Database::Query::Query(Database& database, std::string sql) : statement_(nullptr, StatementRecycler{&database, {}}) {
  sqlite3_stmt* statement = nullptr;
  if (auto cached = database.cachedStatements_.find(sql); cached != database.cachedStatements_.end()) {
    statement = cached->second;
    database.cachedStatements_.erase(cached);
  } else {
    database.checkResultCode(sqlite3_prepare_v3(database.handle_, sql.data(), int(sql.size()),
                                                SQLITE_PREPARE_PERSISTENT, &statement, nullptr));
  }
  statement_.reset(statement);
  statement_.get_deleter().sql = std::move(sql);
}
Database::Query::~Query() = default;
void Database::Query::StatementRecycler::operator()(sqlite3_stmt* statement) const {
  sqlite3_reset(statement);
  sqlite3_clear_bindings(statement);
  if (database->cachedStatements_.size() >= maxCachedStatements ||
      !database->cachedStatements_.emplace(sql, statement).second)
    sqlite3_finalize(statement);
}

Database::Query& Database::Query::bind(int64_t value) {
  sqlite3_bind_int64(statement_.get(), ++bound_, value);
  return *this;
}
Database::Query& Database::Query::bind(const Object& value) {
  if (auto text = as<NSString>(value)) {
    auto& utf8 = text->utf8();
    sqlite3_bind_text64(statement_.get(), ++bound_, utf8.data(), utf8.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
  } else if (auto date = as<NSDate>(value)) {
    sqlite3_bind_double(statement_.get(), ++bound_, date->timeIntervalSince1970());
  } else if (auto number = as<NSNumber>(value)) {
    bind(number->integer());
  } else {
    sqlite3_bind_null(statement_.get(), ++bound_);
  }
  return *this;
}
bool Database::Query::next() {
  column_ = 0;
  if (!statement_) return false;
  int code = sqlite3_step(statement_.get());
  return statement_.get_deleter().database->checkResultCode(code) && code == SQLITE_ROW;
}

int64_t Database::Query::integer() { return sqlite3_column_int64(statement_.get(), column_++); }
String Database::Query::text() {
  auto text = reinterpret_cast<const char*>(sqlite3_column_text(statement_.get(), column_));
  auto length = size_t(sqlite3_column_bytes(statement_.get(), column_++));
  return text ? make<NSString>(std::string_view(text, length)) : String();
}
Date Database::Query::date() {
  bool hasValue = sqlite3_column_type(statement_.get(), column_) != SQLITE_NULL;
  auto seconds = sqlite3_column_double(statement_.get(), column_++);
  return hasValue ? make<NSDate>(seconds) : Date();
}
