#include "platform/Runtime/Class.h"

#include <algorithm>
#include <cstring>
#include <mutex>
#include <unordered_map>
#include <unordered_set>

#include "platform/Runtime/Log.h"
#include "platform/Runtime/Values/ASCIILetters.h"
#include "platform/Runtime/Values/NSString.h"

namespace {

// Hashes only the length and the first and last eight characters. This is fast, and almost always enough to tell names
// apart.
struct NameHash {
  size_t operator()(std::string_view name) const {
    uint64_t first = 0, last = 0;
    if (name.size() >= sizeof first) {
      std::memcpy(&first, name.data(), sizeof first);
      std::memcpy(&last, name.end() - sizeof last, sizeof last);
    } else {
      for (uint8_t c : name) first = first << 8 | c;
    }
    return (first ^ last * 0xC2B2AE3D27D4EB4F ^ name.size()) * 0x9E3779B97F4A7C15 >> 20;
  }
};
template <class T>
using ByName = std::unordered_map<std::string_view, T, NameHash>;

}  // namespace

struct ClassTable {  // all properties and operations of a class, including inherited ones
  ByName<const Property*> properties;
  ByName<const Method*> operations, classOperations;
};

namespace {

// A bit for each initial letter of a class name. Most words that aren't class names are rejected by it, without a lock
// or a search.
std::atomic<uint64_t> initials;

struct Registry {  // never destroyed, because objects are still destroyed while the program ends
  std::recursive_mutex lock;
  std::vector<Class*> classes;
  ByName<Class*> named;
  std::vector<std::unique_ptr<const ClassTable>> tables;
  std::deque<Method> accessors;
  std::unordered_set<std::string> selectors;
};
Registry& registry() {
  static auto& r = *new Registry;
  return r;
}

template <class M>
auto lookUp(const M& in, std::string_view name) {
  auto i = in.find(name);
  return i == in.end() ? nullptr : i->second;
}

// Returns an operation that calls the getter or setter of a property, with boxed values.
Method accessor(const Property& p, bool setting) {
  // This address is never called. It only identifies the setter, so that its body can be replaced (see
  // ExchangePoint::of).
  auto body = setting ? reinterpret_cast<Method::Erased>(p.set) : nullptr;
  Method m{{}, false, setting, body, nullptr, nullptr, !setting, &p};
  if (setting) {
    std::string name = "set" + std::string(p.name) + ":";
    name[3] = uppercaseAscii(name[3]);
    m.name = Selector(name).name();
    m.send = [](const Method& m, NSObject& self, std::span<const Object> arguments) -> Object {
      auto& p = *static_cast<const Property*>(m.context);
      if (!p.set(self, arguments.empty() ? Object() : arguments[0]))
        logLine(self.isa().name() + "." + p.name + ": the value has the wrong type");
      return {};
    };
  } else {
    m.name = p.name;
    m.send = [](const Method& m, NSObject& self, std::span<const Object>) {
      return static_cast<const Property*>(m.context)->get(self);
    };
  }
  return m;
}

}  // namespace

// These functions are defined here so that files that declare classes don't compile them again.
Class::Class() = default;
void Class::addDeclaration(const Property* p) { properties_.push_back(p); }
void Class::addDeclaration(const Method& m) { methods_.push_back(m); }
void Class::addDeclaration(const Protocol* p) { protocols_.push_back(p); }

Class& Class::isa() const { return theClass(); }
Class& Class::theClass() {
  static Class& c = *[] {
    auto k = new Class;
    k->registerClass("Class", &NSObject::theClass());
    return k;
  }();
  return c;
}
Class& NSObject::isa() const { return theClass(); }
Class& NSObject::theClass() {
  static Class& c = *[] {
    auto k = new Class;
    k->create_ = [] { return new NSObject; };
    k->registerClass("NSObject", nullptr);
    return k;
  }();
  return c;
}

// Returns the nearest class, starting with `c`, that has a matching declaration of its own. Doesn't use the lookup
// tables, because they are only built when they are first needed.
template <class Own, class Is>
static const Class* declaringClass(const Class* c, Own declarations, Is matches) {
  while (c && std::none_of((c->*declarations)().begin(), (c->*declarations)().end(), matches)) c = c->superclass();
  return c;
}

static void reportDuplicate(const Class& c, const Class* from, const Property& p) {
  // A subclass can make a read-only property writable, because its getter overrides the inherited one.
  auto hides = [&](auto q) { return Key(q->name) == p.name && (q->set || !p.set); };
  if (auto other = declaringClass(from, &Class::ownProperties, hides))
    logLine(c.name() + "." + p.name + " conflicts with the property of the same name that " + other->name() +
            " declares");
}
// Logs a second implementation of an operation, because the order of the files in the program would decide which one is
// used. Bodies that the class already has are allowed, because exchanging two operations by name adds them again.
static void reportDuplicate(const Class& c, const Method& m) {
  auto& declarations = c.ownMethods();
  auto has = [&](auto is) { return std::any_of(declarations.begin(), declarations.end(), is); };
  if (!m.context && has([&](auto& o) { return o.name == m.name; }) && !has([&](auto& o) { return o.call == m.call; }))
    logLine(c.name() + " has two implementations of " + std::string(m.name) +
            ", and it is undefined which one is used");
}

void Class::registerClass(const char* name, Class* super) {
  name_ = name;
  super_ = super;
  if (super) {
    ancestors_ = super->ancestors_;
    depth_ = super->depth_ + 1;
  }
  ancestors_.push_back(this);
  std::lock_guard guard(registry().lock);
  registry().classes.push_back(this);
  initials |= uint64_t(1) << (name_[0] & 63);
  if (!registry().named.emplace(name_, this).second) logLine("two classes are called " + name_);
  for (auto p : properties_) reportDuplicate(*this, super, *p);
}

std::string operationFor(std::string_view property, PropertyHook hook) {
  constexpr std::string_view endings[] = {"Changed", "ExtendedAttributes:", "ObjectsAdded:atIndexes:",
                                          "ObjectsRemoved:atIndexes:", "ObjectsReplaced:byObjects:atIndexes:"};
  return std::string(property) += endings[int(hook)];
}
void Class::checkDeclaration(PropertyHooks hooks) const {
  if (hooks.hidesOperation)
    logLine(name_ + "." + hooks.property + " hides the operation of the same name in its base class");
  for (size_t i = 0; hooks.functions >> i; ++i) {
    if (!(hooks.functions >> i & 1)) continue;
    auto hook = operationFor(hooks.property, PropertyHook(i));
    // The OPERATION line of a base class is enough, because it also calls functions that override the base's.
    if (!declaringClass(this, &Class::ownMethods, [&](auto& m) { return m.name == hook; }))
      logLine(name_ + " has a function for " + hook + " without an OPERATION line");
  }
}

void Class::checkDeclaration(HiddenOperation hidden) const {
  if (!hidden.selector) return;
  auto matches = [&](auto& m) { return m.name == hidden.selector; };
  if (declaringClass(this, &Class::ownMethods, matches) == hidden.declaring)
    logLine(name_ + " has a function for " + hidden.selector + " that only hides the one of " +
            hidden.declaring->name() + ": rename it, make that one virtual, or give this one an OPERATION line");
}

Class* Class::named(Key name) {
  if (name.empty() || !(initials >> (name[0] & 63) & 1)) return nullptr;
  std::lock_guard guard(registry().lock);
  return lookUp(registry().named, name);
}
std::vector<Class*> Class::all() {
  std::lock_guard guard(registry().lock);
  return registry().classes;
}

static std::atomic<size_t> totalExtensions;
size_t Class::extensionCount() { return totalExtensions.load(std::memory_order_acquire); }
bool Class::extend(std::initializer_list<Addition> additions) {
  std::lock_guard guard(registry().lock);
  for (auto& a : additions) {
    a.property ? reportDuplicate(*this, this, *a.property) : reportDuplicate(*this, a.method);
    a.property ? addDeclaration(a.property) : addDeclaration(a.method);
  }
  for (auto c : registry().classes) c->lookupTable_ = nullptr;  // subclasses inherit the additions
  ++totalExtensions;
  return true;
}

const ClassTable& Class::lookupTable() const {
  if (auto existing = lookupTable_.load(std::memory_order_acquire)) return *existing;
  std::lock_guard guard(registry().lock);
  auto t = super_ ? std::make_unique<ClassTable>(super_->lookupTable()) : std::make_unique<ClassTable>();
  for (auto p : properties_) {
    t->properties[p->name] = p;
    for (bool setting : {false, true})
      if (!setting || p->set) {
        auto& m = registry().accessors.emplace_back(accessor(*p, setting));
        t->operations[m.name] = &m;
      }
  }
  for (auto& m : methods_) (m.isClassOperation ? t->classOperations : t->operations)[m.name] = &m;
  lookupTable_ = t.get();
  registry().tables.push_back(std::move(t));
  return *lookupTable_;
}
const Property* Class::property(Key name) const { return lookUp(lookupTable().properties, name); }
const Method* Class::instanceOperation(Key name) const { return lookUp(lookupTable().operations, name); }
const Method* Class::operation(Key name) const { return lookUp(lookupTable().classOperations, name); }

const Class::CacheEntry& Class::addToCache(std::unique_ptr<CacheEntry> entry) const {
  std::lock_guard guard(registry().lock);
  for (auto f = cache_.load(); f; f = f->next)
    if (f->kind == entry->kind) return *f;  // another thread was faster
  entry->next = cache_;
  cache_ = entry.get();
  return *entry.release();
}

bool Class::conformsTo(const Protocol& protocol) const {
  for (auto c = this; c; c = c->super_)
    if (std::find(c->protocols_.begin(), c->protocols_.end(), &protocol) != c->protocols_.end()) return true;
  return false;
}
Object Class::create() const {
  auto object = allocate();
  if (object) object->init();
  if (object) object->checkInit();
  return object;
}
String Class::description() const { return name_; }

std::string Property::attributes() const {
  std::string_view plain = encoding;
  bool weak = plain == "@W", object = plain[0] == '@';
  std::string t = "T" + std::string(weak ? "@" : plain);
  if (auto c = type()) t += "\"" + c->name() + "\"";
  if (rules & ReadOnly) t += ",R";
  if (weak)
    t += ",W";
  else if ((rules & Copy) || plain == "@?")
    t += ",C";
  else if (object)
    t += ",&";
  return t + ",N" + (rules & ReadOnly ? "" : std::string(",V_") + name);
}

Selector::Selector(Key name) {
  if (!name.data()) return;
  std::lock_guard guard(registry().lock);
  name_ = registry().selectors.emplace(name).first->c_str();
}

Object send(NSObject& target, Key name, std::span<const Object> arguments) {
  auto m = target.operation(name);
  return m && m->send ? m->send(*m, target, arguments) : Object();
}
