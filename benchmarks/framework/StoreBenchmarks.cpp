// Compares the object store with using SQLite directly, with the same tables and indexes.
#include <sqlite3.h>

#include <filesystem>

#include "benchmarks/Comparison.h"
#include "framework/Classes/CoreData/QWObject+QWStoreAddition.h"
#include "framework/Classes/CoreData/QWObject+QWStoreAddition_private.h"
#include "framework/Classes/Foundation/Public/Document/QWObject.h"
#include "platform/Foundation/Files/NSFileManager.h"

namespace {

class Linked : public QWObject {
  OBJECT(Linked, QWObject)
  PROPERTY(String, title, setTitle)
  PROPERTY(Ref<Linked>, first, setFirst)
  PROPERTY(Ref<Linked>, second, setSecond)
  PROPERTY(Ref<Linked>, third, setThird)
};
IMPLEMENT(Linked)

// Returns a temporary home folder for the application, which is deleted when the program ends.
const std::string& folder() {
  static const struct Home {
    Home() {
      auto pattern = NSTemporaryDirectory()->stringByAppendingPathComponent("store-XXXXXX")->utf8();
      path = mkdtemp(pattern.data());
      setHomeDirectory(path);
    }
    ~Home() { std::filesystem::remove_all(path); }
    std::string path;
  } home;
  return home.path;
}

// ---- SQLite alone

class PlainStore {
 public:
  explicit PlainStore(const std::string& name) {
    sqlite3_open((folder() + "/" + name).c_str(), &handle_);
    run("PRAGMA locking_mode=EXCLUSIVE");
    run("PRAGMA journal_mode=TRUNCATE");
    run("PRAGMA synchronous=FULL");
    run("CREATE TABLE item(id INTEGER PRIMARY KEY, name, createdAt, domain)");
    run("CREATE TABLE attribute(id INTEGER PRIMARY KEY, name, value, createdAt, item)");
    run("CREATE TABLE reference(id INTEGER PRIMARY KEY, item, attribute)");
    for (auto index : {"item(name,domain)", "item(domain)", "attribute(value,name)", "attribute(item)",
                       "reference(item)", "reference(attribute)"})
      run("CREATE INDEX i" + std::to_string(++indexes_) + " ON " + index);
    item_ = prepare("INSERT INTO item VALUES(?,?,?,1)");
    attribute_ = prepare("INSERT INTO attribute VALUES(?,?,?,?,?)");
    reference_ = prepare("INSERT INTO reference VALUES(?,?,?)");
  }
  sqlite3_stmt* prepare(const char* sql) {
    sqlite3_stmt* statement;
    sqlite3_prepare_v2(handle_, sql, -1, &statement, nullptr);
    return statement;
  }
  void run(const std::string& sql) { sqlite3_exec(handle_, sql.c_str(), nullptr, nullptr, nullptr); }
  static void step(sqlite3_stmt* s) {
    sqlite3_step(s);
    sqlite3_reset(s);
  }
  static void bind(sqlite3_stmt* s, int at, const std::string& text) {
    sqlite3_bind_text(s, at, text.data(), int(text.size()), SQLITE_STATIC);
  }

  int insertItem(const std::string& name) {
    sqlite3_bind_int(item_, 1, ++items_);
    bind(item_, 2, name);
    sqlite3_bind_double(item_, 3, items_);
    step(item_);
    return items_;
  }
  int insertAttribute(int item, const std::string& name, const std::string& value) {
    sqlite3_bind_int(attribute_, 1, ++attributes_);
    bind(attribute_, 2, name);
    bind(attribute_, 3, value);
    sqlite3_bind_double(attribute_, 4, attributes_);
    sqlite3_bind_int(attribute_, 5, item);
    step(attribute_);
    return attributes_;
  }
  void insertReference(int attribute, int item) {
    sqlite3_bind_int(reference_, 1, ++references_);
    sqlite3_bind_int(reference_, 2, item);
    sqlite3_bind_int(reference_, 3, attribute);
    step(reference_);
  }

 private:
  sqlite3* handle_;
  sqlite3_stmt *item_, *attribute_, *reference_;
  int items_ = 0, attributes_ = 0, references_ = 0, indexes_ = 0;
};

constexpr int itemCount = 10000, recordCount = 1000;
constexpr const char* names[] = {"film", "second", "kind", "device", "quality"};

std::string nameOf(int i) { return "event " + std::to_string(i); }

// ---- ours

Ref<QWStore> filledStore() {
  folder();
  static auto& store = *new Ref<QWStore>(QWStore::storeWithDomainName("events"));
  return store;
}
void fill(const Ref<QWStore>& store, int round) {
  auto values = make<NSMutableDictionary>();
  for (auto name : names) values->setObjectForKey("a value", name);
  for (int i = 0; i < itemCount; ++i)
    store->insertAttributesWithValuesForNamesForItemNamed(values, nameOf(round * itemCount + i));
  QWStore::storeCoreDataManager()->save();
}
void fill(PlainStore& plain, int round) {
  plain.run("BEGIN");
  for (int i = 0; i < itemCount; ++i) {
    int item = plain.insertItem(nameOf(round * itemCount + i));
    for (auto name : names) plain.insertAttribute(item, name, "a value");
  }
  plain.run("COMMIT");
}

[[maybe_unused]] const bool rows =
    compare(
        "store-save",
        [](Run& run) {
          int round = 0;
          for (auto _ : run) fill(filledStore(), ++round);
        },
        [](Run& run) {
          std::filesystem::remove(folder() + "/save");
          PlainStore plain("save");
          int round = 0;
          for (auto _ : run) fill(plain, ++round);
        },
        itemCount) &&
    compare(
        "store-find",
        [](Run& run) {
          auto store = QWStore::storeWithDomainName("found");
          fill(store, 0);
          int i = 0;
          for (auto _ : run) {
            auto found = store->fetchItemsWithNames(arrayOf(nameOf(++i % itemCount)));
            if (found->count() != 1) run.SkipWithError("not found");
          }
        },
        [](Run& run) {
          std::filesystem::remove(folder() + "/find");
          PlainStore plain("find");
          fill(plain, 0);
          auto find = plain.prepare("SELECT id,name,createdAt,domain FROM item WHERE name=? AND domain=1");
          int i = 0;
          for (auto _ : run) {
            auto name = nameOf(++i % itemCount);
            PlainStore::bind(find, 1, name);
            if (sqlite3_step(find) != SQLITE_ROW) run.SkipWithError("not found");
            sqlite3_reset(find);
          }
        }) &&
    compare(
        "store-graph",
        [](Run& run) {
          folder();
          for (auto _ : run) {
            std::vector<Ref<Linked>> all(recordCount);
            for (auto& record : all) (record = make<Linked>())->setTitle("Alba");
            for (size_t i = 0; i < all.size(); ++i) {
              all[i]->setFirst(all[(i + 1) % recordCount]);
              all[i]->setSecond(all[(i + 7) % recordCount]);
              all[i]->setThird(all[(i + 49) % recordCount]);
            }
            saveObjectToDomainNamedRecursive(all[0], "graph", true);
            QWStore::storeCoreDataManager()->save();
            auto id = all[0]->uniqueId();
            auto clearReferences = [](const Ref<Linked>& record) {
              record->setFirst(nullptr);
              record->setSecond(nullptr);
              record->setThird(nullptr);
            };
            for (auto& record : all) clearReferences(record);
            all.clear();
            auto loaded = as<Linked>(loadObjectWithUniqueId(id));
            if (!loaded || !loaded->third()) run.SkipWithError("not loaded");
            // The records retain each other, so they are destroyed only after their references have been cleared.
            std::vector<Ref<Linked>> rest{loaded};
            while (!rest.empty()) {
              auto record = rest.back();
              rest.pop_back();
              for (auto& next : {record->first(), record->second(), record->third()})
                if (next) rest.push_back(next);
              clearReferences(record);
            }
          }
        },
        [](Run& run) {
          std::filesystem::remove(folder() + "/graph");
          PlainStore plain("graph");
          auto attributes = plain.prepare("SELECT id,name,value FROM attribute WHERE item=?");
          auto references = plain.prepare("SELECT item FROM reference WHERE attribute=?");
          int first = 0;
          for (auto _ : run) {
            plain.run("BEGIN");
            for (int i = 0; i < recordCount; ++i) {
              int item = plain.insertItem("Alba");
              for (auto name : {"@class", "uniqueId", "objectName", "title"})
                plain.insertAttribute(item, name, nameOf(item));
              for (int i = 0; i < 3; ++i)
                plain.insertReference(plain.insertAttribute(item, names[i], ""), first + i + 1);
            }
            plain.run("COMMIT");
            for (int i = 1; i <= recordCount; ++i) {
              sqlite3_bind_int(attributes, 1, first + i);
              while (sqlite3_step(attributes) == SQLITE_ROW) {
                sqlite3_bind_int(references, 1, sqlite3_column_int(attributes, 0));
                while (sqlite3_step(references) == SQLITE_ROW)
                  benchmark::DoNotOptimize(sqlite3_column_int(references, 0));
                sqlite3_reset(references);
              }
              sqlite3_reset(attributes);
            }
            first += recordCount;
          }
        },
        recordCount);

}  // namespace
