// Lets other files replace the body of an operation, for example to add something to it:
//
//   static const bool hooked = exchange<UILabel, &UILabel::setText>(
//       [](UILabel& label, auto& former, String text) { former(text); /* then what is added */ });
//
// `former` calls the previous body. Only operations that are listed after their class can be replaced:
// EXCHANGEABLE(&UILabel::setText)
#pragma once
#include <algorithm>
#include <source_location>

#include "platform/Runtime/Runtime.h"
#include "platform/Runtime/WorkInProgress.h"

// The replaceable body of an operation. It can also be replaced for a single subclass that inherits the operation.
class ExchangePoint {
 public:
  // Makes objects of the class run `replacement` instead of the operation's body. Returns an operation that calls the
  // previous body.
  virtual Method exchange(Class& targetClass, const Method& replacement) = 0;

  ExchangePoint& addBody(Method::Erased body);
  static ExchangePoint* of(const Method& method);  // null if the method's body can't be replaced

 protected:
  ExchangePoint(Method::Erased body);
  ~ExchangePoint() = default;
};

struct Exchanged {
  const Class* targetClass;
  int priority;
  const char* file;  // null for `exchangeOperations`, whose calls determine the order
};
// Logs a message if two files replace the same operation of a class with equal priority, because their order is then
// undefined.
void checkOrder(const Exchanged& one, const Exchanged& other);

template <class T, class R, class... A>
class Exchanges : public ExchangePoint {
  struct Entry;

 public:
  using OriginalBody = FunctionRef<R(A...)>;

  // Calls the previous body of an operation. Each replacement receives such an object as an argument, and may ignore
  // it.
  class PreviousBody {
   public:
    R operator()(A... a) const {
      auto next = exchanges.nextEntry(targetClass, running);
      return next ? next->body(self, PreviousBody{exchanges, self, original, next->targetClass, next}, a...)
                  : original(a...);
    }
    const Exchanges& exchanges;
    T& self;
    OriginalBody original;
    const Class* targetClass;
    const Entry* running;
  };

  Exchanges(Method::Erased body, Method::Erased former) : ExchangePoint(body), previousBodyCaller_(former) {}

  R run(T& self, OriginalBody original, A... a) const {
    if (entries_.empty()) return original(a...);
    Start start{this, &self, &self.isa(), nullptr};
    if (pendingStart().exchanges == this && pendingStart().self == &self) start = std::exchange(pendingStart(), {});
    return PreviousBody{*this, self, original, start.targetClass, start.running}(a...);
  }
  template <class C, class F>
  bool add(F body, int priority, const char* file) {
    insertEntry({&C::theClass(), priority, file, [body](T& self, const PreviousBody& former, A... a) -> R {
                   return body(static_cast<C&>(self), former, a...);
                 }});
    return true;
  }

  Method exchange(Class& targetClass, const Method& replacement) override {
    using Types = Signature<R, Pass<A>...>;
    if (replacement.signature != &Types::tag)
      throw NSException(NSInvalidArgumentException, std::string(replacement.name) + " has other argument types");
    int outermost = entries_.empty() ? 0 : entries_.back()->priority;
    auto entry =
        insertEntry({&targetClass, outermost, nullptr, [replacement](T& self, const PreviousBody& former, A... a) -> R {
                       WorkInProgress<Running> now{{former}};
                       return reinterpret_cast<typename Types::Function>(replacement.call)(replacement, self, a...);
                     }});
    Method former = replacement;
    former.call = previousBodyCaller_;
    former.context = new Start{this, nullptr, &targetClass, entry};  // never deleted, because classes aren't either
    return former;
  }

  // Runs when an operation is called by the name of its replacement, which stands for the previous body after
  // `exchangeOperations`. If the replacement itself makes the call, it continues with the body that it has replaced.
  // For any other caller, this starts a new call that skips the replacement and everything that would run before it.
  template <auto operation>
  static R callPreviousBody(const Method& m, NSObject& object, Pass<A>... a) {
    auto& start = *static_cast<const Start*>(m.context);
    auto& self = static_cast<T&>(object);
    auto isSameCall = [&](auto& r) {
      return &r.former.exchanges == start.exchanges && &r.former.self == &self && r.former.running == start.running;
    };
    if (auto running = WorkInProgress<Running>::find(isSameCall)) return running->former(a...);
    pendingStart() = {start.exchanges, &self, start.targetClass, start.running};
    return (self.*operation)(a...);
  }

 private:
  struct Entry : Exchanged {
    std::function<R(T&, const PreviousBody&, A...)> body;
  };
  struct Running {  // a replacement by `exchangeOperations`, while it runs
    const PreviousBody& former;
  };
  struct Start {  // where a call starts: after the replacement `running`, or with the outermost one if that is null
    const Exchanges* exchanges = nullptr;
    const T* self = nullptr;
    const Class* targetClass = nullptr;
    const Entry* running = nullptr;
  };
  static Start& pendingStart() {
    thread_local Start next;
    return next;
  }

  // Inserts the replacement after all others with the same or a lower priority, whatever their class.
  const Entry* insertEntry(Entry entry) {
    auto position =
        std::find_if(entries_.begin(), entries_.end(), [&](auto& e) { return e->priority > entry.priority; });
    for (auto& other : entries_) checkOrder(*other, entry);
    return entries_.insert(position, std::make_unique<const Entry>(std::move(entry)))->get();
  }
  // Returns the replacement that runs after `running`, or the first one if that is null. The replacements of the class
  // come first, starting with the outermost, then those of its superclasses.
  const Entry* nextEntry(const Class* targetClass, const Entry* running) const {
    for (bool isPastRunning = !running; targetClass; targetClass = targetClass->superclass(), isPastRunning = true)
      for (auto e = entries_.rbegin(); e != entries_.rend(); ++e) {
        if (isPastRunning && (*e)->targetClass == targetClass) return e->get();
        isPastRunning |= e->get() == running;
      }
    return nullptr;
  }

  std::vector<std::unique_ptr<const Entry>> entries_;
  Method::Erased previousBodyCaller_;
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

// Defined in the source of the operation's class. For an operation that isn't exchangeable, the definition is missing
// and the program doesn't link.
template <auto operation>
typename ExchangesOf<decltype(operation)>::Type& exchangesOf();

// Replaces the body of an operation for objects of class C. If several files replace the same operation, the one with
// the highest priority runs first and calls the others through `former`.
template <class C, auto operation, class F>
bool exchange(F body, int priority = 0, std::source_location here = std::source_location::current()) {
  static_assert(canBeExchanged<operation>, "the header of its class does not list the operation as EXCHANGEABLE");
  return exchangesOf<operation>().template add<C>(body, priority, here.file_name());
}

// Exchanges two operations by their names. Afterwards, `hooked` runs the body of `replacement` on objects of the class,
// and `replacement` runs the previous body of `hooked`. Objects of the superclass aren't affected.
void exchangeOperations(Class& targetClass, Key hooked, Key replacement);
