// Owning and weak references to objects. The classes may be only forward-declared.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

class NSObject;
class NSString;

void retain(NSObject* object);
void release(NSObject* object);
NSObject* newString(std::string_view utf8);
// Logs an object that no reference can own, such as a delegate whose class doesn't derive from NSObject.
void reportNotAnObject(std::string_view type);

// Returns the name of a class, which may be only forward-declared.
template <class T>
constexpr std::string_view nameOf() {
  std::string_view function = __PRETTY_FUNCTION__;
  auto from = function.find("T = ") + 4;
  auto name = function.substr(from, function.find_first_of(";]", from) - from);
  auto scope = name.rfind("::");  // removes the namespace, because classes are registered without it
  return scope == name.npos ? name : name.substr(scope + 2);
}

// Whether T derives from NSObject. This is a macro because a concept or trait would remember the result of its first
// use, and that is false where T is only forward-declared.
#define IS_OBJECT(T) (sizeof(T) > 0 && requires(T * t) { [](NSObject*) {}(t); })

// An owning reference. T can also be an interface, such as a delegate's. The reference then owns the object that
// implements it.
template <class T>
class Ref {
  static constexpr bool acceptsStrings = std::is_same_v<T, NSString> || std::is_same_v<T, NSObject>;

 public:
  // Never called. At compile time, `acceptsPointer` selects the pointers and `acceptsReference` the references that can
  // be converted to this type. Every reference can be converted to Ref<NSObject>.
  static void acceptsPointer(T*);
  static void acceptsReference(std::conditional_t<std::is_same_v<T, NSObject>, const void, T>*);

  Ref() = default;
  Ref(std::nullptr_t) {}
  template <class U, class = decltype(Ref::acceptsPointer(static_cast<U*>(nullptr)))>
  Ref(U* object) : root_(rootOf(object)) {
    retain(root_);
  }
  template <class U, class = decltype(Ref::acceptsReference(static_cast<U*>(nullptr)))>
  Ref(const Ref<U>& other) : root_(other.root()) {
    retain(root_);
  }
  template <class U, class = decltype(Ref::acceptsReference(static_cast<U*>(nullptr)))>
  Ref(Ref<U>&& other) noexcept : root_(other.releaseOwnership()) {}
  Ref(const Ref& other) : root_(other.root_) { retain(root_); }
  Ref(Ref&& other) noexcept : root_(other.releaseOwnership()) {}
  Ref(const char* text) requires(acceptsStrings) : root_(text ? newString(text) : nullptr) {}
  Ref(const std::string& text) requires(acceptsStrings) : root_(newString(text)) {}
  ~Ref() { release(root_); }
  Ref& operator=(Ref other) noexcept {
    std::swap(root_, other.root_);
    return *this;
  }

  T* get() const {
    if constexpr (IS_OBJECT(T))
      return static_cast<T*>(root_);
    else
      return dynamic_cast<T*>(root_);
  }
  T* operator->() const { return get(); }
  T& operator*() const& { return *get(); }
  // Doesn't compile for temporary lists: the loop for (auto& object : *list()) would run over a list that is already
  // destroyed. Without the asterisk, the loop keeps the list alive.
  template <class U = T, class = decltype(std::declval<U&>().begin())>
  U& operator*() const&& = delete;
  template <class U = T>
  auto begin() const -> decltype(std::declval<U&>().begin()) {
    return get()->begin();
  }
  template <class U = T>
  auto end() const -> decltype(std::declval<U&>().end()) {
    return get()->end();
  }
  template <class K>
  auto operator[](const K& key) const -> decltype((*get())[key]) {  // dictionary["title"], array[0]
    return (*get())[key];
  }
  explicit operator bool() const { return root_; }
  NSObject* root() const { return root_; }

  // Transfers the ownership to the caller. The reference is null afterwards.
  NSObject* releaseOwnership() {
    auto root = root_;
    root_ = nullptr;
    return root;
  }
  // Takes over the ownership from the caller, without retaining the object again.
  static Ref adopt(NSObject* root) {
    Ref r;
    r.root_ = root;
    return r;
  }
  // Returns a reference to an object whose class the caller knows. The class isn't checked.
  static Ref known(NSObject* root) {
    retain(root);
    return adopt(root);
  }

  // Compares identity. Strings are compared with equal(). A comparison with a literal would always be false, so it
  // doesn't compile.
  template <class U>
  friend bool operator==(const Ref& a, const Ref<U>& b) {
    return a.root_ == b.root();
  }
  friend bool operator==(const Ref& a, std::nullptr_t) { return !a.root_; }
  friend bool operator==(const Ref&, const char*) = delete;

 private:
  template <class U>
  static NSObject* rootOf(U* object) {
    if constexpr (IS_OBJECT(U)) {
      return object;
    } else {
      auto root = dynamic_cast<NSObject*>(object);
      if (object && !root) reportNotAnObject(nameOf<U>());
      return root;
    }
  }
  NSObject* root_ = nullptr;
};

struct WeakLink;  // shared by an object and all weak references to it
WeakLink* weakLinkTo(NSObject* object);
void retain(WeakLink* link);
void release(WeakLink* link);
NSObject* retainTarget(WeakLink* link);  // returns the object, retained; null as soon as the last owner has released it
NSObject* retainTargetUntilDestroyed(WeakLink* link);  // also returns an object that this thread is destroying
bool linkPointsTo(WeakLink* link, const NSObject* object);

// A reference that doesn't own its object. It is null as soon as the object's last owner has released it.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  template <class U, class = decltype(Ref<T>::acceptsReference(static_cast<U*>(nullptr)))>
  Weak(const Ref<U>& object) : link_(weakLinkTo(object.root())) {}
  template <class U, class = decltype(Ref<T>::acceptsPointer(static_cast<U*>(nullptr)))>
  Weak(U* object) : Weak(Ref<U>(object)) {}
  Weak(const Weak& other) : link_(other.link_) { retain(link_); }
  Weak(Weak&& other) noexcept { std::swap(link_, other.link_); }
  ~Weak() { release(link_); }
  Weak& operator=(Weak other) noexcept {
    std::swap(link_, other.link_);
    return *this;
  }

  Ref<T> get() const { return Ref<T>::adopt(retainTarget(link_)); }
  // Like get(), but also returns an object that this thread is destroying, so that code that runs meanwhile can still
  // use it.
  Ref<T> getUntilDestroyed() const { return Ref<T>::adopt(retainTargetUntilDestroyed(link_)); }
  operator Ref<T>() const { return get(); }
  explicit operator bool() const { return bool(get()); }
  bool wasSet() const { return link_; }  // also true if the object has been destroyed since
  // Also true while the object is being destroyed, when get() already returns null.
  bool pointsTo(const NSObject* object) const { return linkPointsTo(link_, object); }

 private:
  WeakLink* link_ = nullptr;
};
