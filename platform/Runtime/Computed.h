// Properties that an extension works out by functions: one reads, the other does what a new value asks for. Without the
// second one the property is only read.
//
//   static Ref<UIImage> thumb(const UISlider& slider) { return slider.thumbImageForState(UIControlStateNormal); }
//   static void setThumb(UISlider& slider, const Ref<UIImage>& image) { ... }
//   UISlider::theClass().extend({computed<thumb, setThumb>("defaultThumbImage")});
#pragma once
#include "platform/Runtime/Runtime.h"

template <auto get>
struct ReadBy;
template <class V, class T, V (*get)(T&)>
struct ReadBy<get> {
  using Value = std::decay_t<V>;
  static Object read(NSObject& o) { return box(get(static_cast<T&>(o))); }
};

template <auto set>
struct WrittenBy {
  static constexpr bool (*write)(NSObject&, const Object&) = nullptr;
};
template <class T, class V, void (*set)(T&, V)>
struct WrittenBy<set> {
  static bool write(NSObject& o, const Object& value) {
    std::decay_t<V> plain{};
    if (!Boxed<std::decay_t<V>>::unbox(value, plain)) return false;
    set(static_cast<T&>(o), plain);
    return true;
  }
};

template <auto get, auto set = nullptr>
const Property* computed(const char* name) {
  using Its = Boxed<typename ReadBy<get>::Value>;
  constexpr int rules = std::is_null_pointer_v<decltype(set)> ? ReadOnly : Retain;
  return new Property{name, Its::encoding, &Its::type, rules, ReadBy<get>::read, WrittenBy<set>::write};
}
