#include "platform/Foundation/CrashReport.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <signal.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "platform/Runtime/NSException.h"

static void printFunction(void* place) {
  Dl_info about{};
  if (!dladdr(place, &about) || !about.dli_sname)
    return void(fprintf(stderr, "    %p in %s\n", place, about.dli_fname ? about.dli_fname : "?"));
  auto plain = abi::__cxa_demangle(about.dli_sname, nullptr, nullptr, nullptr);
  fprintf(stderr, "    %s\n", plain ? plain : about.dli_sname);
}

static void report(int signal) {
  alarm(5);  // the heap may be locked or torn, and names need a little of it
  fprintf(stderr, "*** The program has crashed: %s, in\n", strsignal(signal));
  void* places[50];
  int count = backtrace(places, int(std::size(places)));
  for (int i = 2; i < count; ++i) printFunction(places[i]);  // without this function and the system's call of it
  raise(signal);
}

// Nobody has caught it. What was under way when it was thrown is still on the stack.
[[noreturn]] static void reportException() {
  try {
    if (auto thrown = std::current_exception()) std::rethrow_exception(thrown);
  } catch (const NSException& e) {
    fprintf(stderr, "*** Nobody caught %s: %s\n", e.name.c_str(), e.reason.c_str());
  } catch (const std::exception& e) {
    fprintf(stderr, "*** Nobody caught %s\n", e.what());
  } catch (...) {
  }
  abort();
}

void reportCrashes() {
  static char stack[1 << 16];  // of its own, since the usual one may have come to its end
  stack_t own{};
  own.ss_sp = stack;
  own.ss_size = sizeof stack;
  sigaltstack(&own, nullptr);

  struct sigaction action {};
  action.sa_handler = report;
  action.sa_flags = int(SA_ONSTACK | SA_RESETHAND | SA_NODEFER);
  for (int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, nullptr);
  std::set_terminate(reportException);
}
