// Operations whose body another file may exchange.
//
//   static const bool hooked = exchange<UILabel, &UILabel::setText>(
//       [](UILabel& label, auto& former, String text) { former(text); /* then what is added */ });
//
// The header of a class lists, behind it, which of its operations can be exchanged: EXCHANGEABLE(&UILabel::setText).
#pragma once
#include <algorithm>
#include <source_location>

#include "platform/Runtime/Runtime.h"
#include "platform/Runtime/UnderWay.h"

// One for each exchangeable body. A class that only inherits the body can be exchanged alone.
class ExchangePoint {
 public:
  // Runs an operation in place of the body on objects of the class; answers the one that leads to the former body.
  virtual Method exchange(Class& of, const Method& replacement) = 0;

  ExchangePoint& addBody(Method::Erased body);
  static ExchangePoint* of(const Method& method);  // null when the method's body is not exchangeable

 protected:
  ExchangePoint(Method::Erased body);
  ~ExchangePoint() = default;
};

struct Exchanged {
  const Class* of;
  int priority;
  const char* file;  // null where a call at run time decides the order
};
void checkOrder(const Exchanged& one, const Exchanged& other);  // reports two whose order only the linker knows

template <class T, class R, class... A>
class Exchanges : public ExchangePoint {
  struct Entry;

 public:
  using Own = Passing<R(A...)>;

  // What an exchanged operation did before. A replacement calls it, or doesn't.
  class Former {
   public:
    R operator()(A... a) const {
      auto next = all.next(of, running);
      return next ? next->body(self, Former{all, self, own, next->of, next}, a...) : own(a...);
    }
    const Exchanges& all;
    T& self;
    Own own;
    const Class* of;
    const Entry* running;
  };

  Exchanges(Method::Erased body, Method::Erased former) : ExchangePoint(body), former_(former) {}

  R run(T& self, Own own, A... a) const {
    if (entries_.empty()) return own(a...);
    Start from{this, &self, &self.isa(), nullptr};
    if (start().all == this && start().self == &self) from = std::exchange(start(), {});
    return Former{*this, self, own, from.of, from.running}(a...);
  }
  template <class C, class F>
  bool add(F body, int place, const char* file) {
    enter({&C::theClass(), place, file,
           [body](T& self, const Former& former, A... a) -> R { return body(static_cast<C&>(self), former, a...); }});
    return true;
  }

  Method exchange(Class& of, const Method& replacement) override {
    using Types = Signature<R, Pass<A>...>;
    if (replacement.signature != &Types::tag)
      throw NSException(NSInvalidArgumentException, std::string(replacement.name) + " takes other arguments");
    int outermost = entries_.empty() ? 0 : entries_.back()->place;
    auto entry = enter({&of, outermost, nullptr, [replacement](T& self, const Former& former, A... a) -> R {
                          UnderWay<Running> now{{former}};
                          return reinterpret_cast<typename Types::Function>(replacement.call)(replacement, self, a...);
                        }});
    Method former = replacement;
    former.call = former_;
    former.context = new Start{this, nullptr, &of, entry};  // stays as long as the program
    return former;
  }

  // The former body, sent under the replacement's name: from inside the replacement, or from anywhere else.
  template <auto operation>
  static R callFormer(const Method& m, NSObject& object, Pass<A>... a) {
    auto& from = *static_cast<const Start*>(m.context);
    auto& self = static_cast<T&>(object);
    auto isFrom = [&](auto& r) {
      return &r.former.all == from.all && &r.former.self == &self && r.former.running == from.running;
    };
    if (auto running = UnderWay<Running>::find(isFrom)) return running->former(a...);
    start() = {from.all, &self, from.of, from.running};
    return (self.*operation)(a...);
  }

 private:
  struct Entry : Exchanged {
    std::function<R(T&, const Former&, A...)> body;
  };
  struct Running {  // a replacement that was exchanged by name, while it runs
    const Former& former;
  };
  struct Start {  // where a run begins that was asked for under the former body's name
    const Exchanges* all = nullptr;
    const T* self = nullptr;
    const Class* of = nullptr;
    const Entry* running = nullptr;
  };
  static Start& start() {
    thread_local Start next;
    return next;
  }

  // Behind all that have the same place or a lower one, whatever their class.
  const Entry* enter(Entry entry) {
    auto at = std::find_if(entries_.begin(), entries_.end(), [&](auto& e) { return e->place > entry.place; });
    for (auto& other : entries_) checkOrder(*other, entry);
    return entries_.insert(at, std::make_unique<const Entry>(std::move(entry)))->get();
  }
  // Of a class, the outermost comes first; then come those of its superclass.
  const Entry* next(const Class* of, const Entry* running) const {
    for (bool passed = !running; of; of = of->superclass(), passed = true)
      for (auto e = entries_.rbegin(); e != entries_.rend(); ++e) {
        if (passed && (*e)->of == of) return e->get();
        passed |= e->get() == running;
      }
    return nullptr;
  }

  std::vector<std::unique_ptr<const Entry>> entries_;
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

// Files that hook one operation of a class say in which order: what has the highest place runs first, around the
// others.
template <class C, auto operation, class F>
bool exchange(F body, int place = 0, std::source_location here = std::source_location::current()) {
  static_assert(canBeExchanged<operation>, "the header of its class does not list the operation as EXCHANGEABLE");
  return exchangesOf<operation>().template add<C>(body, place, here.file_name());
}

// Exchanges by two names: afterwards the hooked operation runs the replacement's body on objects of the class, and the
// replacement's name leads to the former body. An operation that is only inherited stays as it is for the superclass.
void exchangeOperations(Class& of, Key hooked, Key replacement);
