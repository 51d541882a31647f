// Operations whose body another file may exchange.
//
//   static const bool hooked = exchange<UILabel, &UILabel::setText>(
//       [](UILabel& label, auto& former, String text) { former(text); /* then what is added */ });
#pragma once
#include "platform/Runtime/Runtime.h"
#include "platform/Runtime/UnderWay.h"

// One for each exchangeable body. A class that only inherits the body can be exchanged alone.
class ExchangePoint {
 public:
  // Runs an operation in place of the body on objects of the class; answers the one that leads to the former body.
  virtual Method exchange(Class& of, const Method& replacement) = 0;

  ExchangePoint& alsoBehind(Method::Erased body);
  static ExchangePoint* of(const Method& method);  // null when the method's body is not exchangeable

 protected:
  ExchangePoint(Method::Erased body);
  ~ExchangePoint() = default;
};

template <class T, class R, class... A>
class Exchanges : public ExchangePoint {
 public:
  using Own = Passing<R(A...)>;

  // What an exchanged operation did before. A replacement calls it, or doesn't.
  class Former {
   public:
    R operator()(A... a) const {
      size_t i = next;
      for (auto c = of; c; c = c->superclass(), i = all.entries_.size())
        while (i-- > 0)
          if (all.entries_[i].of == c) return all.entries_[i].body(self, Former{all, self, own, c, i}, a...);
      return own(a...);
    }
    const Exchanges& all;
    T& self;
    Own own;
    const Class* of;
    size_t next;
  };

  Exchanges(Method::Erased body, Method::Erased former) : ExchangePoint(body), former_(former) {}

  R run(T& self, Own own, A... a) const {
    if (entries_.empty()) return own(a...);
    Start from{this, &self, &self.isa(), entries_.size()};
    if (start().all == this && start().self == &self) from = std::exchange(start(), {});
    return Former{*this, self, own, from.of, from.next}(a...);
  }
  template <class C, class F>
  bool add(F body) {
    entries_.push_back({&C::theClass(), [body](T& self, const Former& former, A... a) -> R {
                          return body(static_cast<C&>(self), former, a...);
                        }});
    return true;
  }

  Method exchange(Class& of, const Method& replacement) override {
    using Types = Signature<R, Pass<A>...>;
    if (replacement.signature != &Types::tag)
      throw NSException(NSInvalidArgumentException, std::string(replacement.name) + " takes other arguments");
    size_t place = entries_.size();
    entries_.push_back({&of, [&of, place, replacement](T& self, const Former& former, A... a) -> R {
                          UnderWay<Running> now{{former, &of, place}};
                          return reinterpret_cast<typename Types::Function>(replacement.call)(replacement, self, a...);
                        }});
    Method former = replacement;
    former.call = former_;
    former.context = new Start{this, nullptr, &of, place};  // stays as long as the program
    return former;
  }

  // The former body, sent under the replacement's name: from inside the replacement, or from anywhere else.
  template <auto operation>
  static R callFormer(const Method& m, NSObject& object, Pass<A>... a) {
    auto& from = *static_cast<const Start*>(m.context);
    auto& self = static_cast<T&>(object);
    auto isFrom = [&](auto& r) {
      return &r.former.all == from.all && &r.former.self == &self && r.of == from.of && r.place == from.next;
    };
    if (auto running = UnderWay<Running>::find(isFrom)) return running->former(a...);
    start() = {from.all, &self, from.of, from.next};
    return (self.*operation)(a...);
  }

 private:
  struct Entry {
    const Class* of;
    std::function<R(T&, const Former&, A...)> body;
  };
  struct Running {  // a replacement that was exchanged by name, while it runs
    const Former& former;
    const Class* of;
    size_t place;
  };
  struct Start {  // where a run begins that was asked for under the former body's name
    const Exchanges* all = nullptr;
    const T* self = nullptr;
    const Class* of = nullptr;
    size_t next = 0;
  };
  static Start& start() {
    thread_local Start next;
    return next;
  }

  std::vector<Entry> entries_;
  Method::Erased former_;
};

template <class>
struct ExchangesOf;
template <class T, class R, class... A>
struct ExchangesOf<R (T::*)(A...)> {
  using Type = Exchanges<T, R, A...>;
};
template <class T, class R, class... A>
struct ExchangesOf<R (T::*)(A...) const> {
  using Type = Exchanges<T, R, A...>;
};

// Defined where the operation is: exchanging one that is not exchangeable does not link.
template <auto operation>
typename ExchangesOf<decltype(operation)>::Type& exchangesOf();

template <class C, auto operation, class F>
bool exchange(F body) {
  return exchangesOf<operation>().template add<C>(body);
}

// Exchanges by two names: afterwards the hooked operation runs the replacement's body on objects of the class, and the
// replacement's name leads to the former body. An operation that is only inherited stays as it is for the superclass.
void exchangeOperations(Class& of, Key hooked, Key replacement);
