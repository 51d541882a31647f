// Owning and weak references. Both work on classes that are only declared so far.
#pragma once
#include <cstddef>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

class NSObject;
class NSString;

void keep(NSObject* object);
void letGo(NSObject* object);
NSObject* newString(std::string_view utf8);
void reportNotAnObject(std::string_view type);  // of a delegate, say, that no reference can lead to

// The name of a class that may only be declared so far.
template <class T>
constexpr std::string_view nameOf() {
  std::string_view all = __PRETTY_FUNCTION__;
  auto from = all.find("T = ") + 4;
  auto name = all.substr(from, all.find_first_of(";]", from) - from);
  auto scope = name.rfind("::");  // classes are known without it
  return scope == name.npos ? name : name.substr(scope + 2);
}

// Asked anew wherever it stands: a concept or trait would remember "no" from a place where the class was only declared.
#define IS_OBJECT(T) (sizeof(T) > 0 && requires(T * t) { [](NSObject*) {}(t); })

// Owns its object. An interface (a delegate's, say) can be referred to as well: its object is found behind it.
template <class T>
class Ref {
  static constexpr bool takesTexts = std::is_same_v<T, NSString> || std::is_same_v<T, NSObject>;

 public:
  // Never called: they tell which pointers and which references convert. Every reference leads to an object.
  static void fits(T*);
  static void takes(std::conditional_t<std::is_same_v<T, NSObject>, const void, T>*);

  Ref() = default;
  Ref(std::nullptr_t) {}
  template <class U, class = decltype(Ref::fits(static_cast<U*>(nullptr)))>
  Ref(U* object) : root_(rootOf(object)) {
    keep(root_);
  }
  template <class U, class = decltype(Ref::takes(static_cast<U*>(nullptr)))>
  Ref(const Ref<U>& other) : root_(other.root()) {
    keep(root_);
  }
  template <class U, class = decltype(Ref::takes(static_cast<U*>(nullptr)))>
  Ref(Ref<U>&& other) noexcept : root_(other.giveUp()) {}
  Ref(const Ref& other) : root_(other.root_) { keep(root_); }
  Ref(Ref&& other) noexcept : root_(other.giveUp()) {}
  Ref(const char* text) requires(takesTexts) : root_(text ? newString(text) : nullptr) {}
  Ref(const std::string& text) requires(takesTexts) : root_(newString(text)) {}
  ~Ref() { letGo(root_); }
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
  // for (auto& object : list()) keeps the list while it is walked. With *list() it would be gone, so that's refused.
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

  // The caller owns the object now.
  NSObject* giveUp() {
    auto root = root_;
    root_ = nullptr;
    return root;
  }
  // Takes over an object that already counts this reference.
  static Ref adopt(NSObject* root) {
    Ref r;
    r.root_ = root;
    return r;
  }
  // Refers to an object whose class the caller knows.
  static Ref known(NSObject* root) {
    keep(root);
    return adopt(root);
  }

  // Identity. Texts are compared with equal(); a comparison with a literal could only ever be false.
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

struct WeakLink;  // stands between an object and the weak references to it
WeakLink* weakLinkTo(NSObject* object);
void keep(WeakLink* link);
void letGo(WeakLink* link);
NSObject* retainTarget(WeakLink* link);  // the object, kept once more; null from the moment its last owner went
NSObject* retainTargetUntilDestroyed(WeakLink* link);  // on the thread where it dies, also until its memory goes
bool linkPointsTo(WeakLink* link, const NSObject* object);

// Refers without owning. Reads empty from the moment the object's last owner lets go.
template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  template <class U, class = decltype(Ref<T>::takes(static_cast<U*>(nullptr)))>
  Weak(const Ref<U>& object) : link_(weakLinkTo(object.root())) {}
  template <class U, class = decltype(Ref<T>::fits(static_cast<U*>(nullptr)))>
  Weak(U* object) : Weak(Ref<U>(object)) {}
  Weak(const Weak& other) : link_(other.link_) { keep(link_); }
  Weak(Weak&& other) noexcept { std::swap(link_, other.link_); }
  ~Weak() { letGo(link_); }
  Weak& operator=(Weak other) noexcept {
    std::swap(link_, other.link_);
    return *this;
  }

  Ref<T> get() const { return Ref<T>::adopt(retainTarget(link_)); }
  // The same, and on the thread where the object dies also the dying one: it can still put its affairs in order.
  Ref<T> getUntilDestroyed() const { return Ref<T>::adopt(retainTargetUntilDestroyed(link_)); }
  operator Ref<T>() const { return get(); }
  explicit operator bool() const { return bool(get()); }
  bool wasSet() const { return link_; }  // also when the object has gone since
  // True for a dying object too, which get() no longer answers.
  bool pointsTo(const NSObject* object) const { return linkPointsTo(link_, object); }

 private:
  WeakLink* link_ = nullptr;
};
