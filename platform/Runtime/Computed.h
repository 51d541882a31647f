// Properties that an extension computes with functions: one reads the value, the other one sets it. Without the second
// function, the property is read-only.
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
    std::decay_t<V> newValue{};
    if (!Boxed<std::decay_t<V>>::unbox(value, newValue)) return false;
    set(static_cast<T&>(o), newValue);
    return true;
  }
};

template <auto get, auto set = nullptr>
const Property* computed(const char* name) {
  using BoxedValue = Boxed<typename ReadBy<get>::Value>;
  constexpr int rules = std::is_null_pointer_v<decltype(set)> ? ReadOnly : Retain;
  return new Property{name, BoxedValue::encoding, &BoxedValue::type, rules, ReadBy<get>::read, WrittenBy<set>::write};
}
