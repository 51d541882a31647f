// A reference to a function that is passed as an argument and only called before the callee returns. Unlike
// std::function, it copies nothing, so it costs nothing to create.
#pragma once
#include <type_traits>
#include <utility>

template <class>
class FunctionRef;
template <class R, class... A>
class FunctionRef<R(A...)> {
 public:
  template <class F>
  requires(!std::is_same_v<std::decay_t<F>, FunctionRef>) FunctionRef(F&& f)
      : target_(const_cast<void*>(static_cast<const void*>(&f))), call_([](void* t, A... a) -> R {
          return (*static_cast<std::remove_reference_t<F>*>(t))(std::forward<A>(a)...);
        }) {}
  R operator()(A... a) const { return call_(target_, std::forward<A>(a)...); }

 private:
  void* target_;
  R (*call_)(void*, A...);
};
