/*
 * Drives Qt's event dispatcher from the main thread's run loop, with a timer that bounds each
 * wait.
 */
#include "platform/Foundation/RunLoops/DesktopEvents.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QTimer>
#include <chrono>

#include "platform/Foundation/RunLoops/NSThread.h"

namespace DesktopEvents {

bool isEventThread() { return QCoreApplication::instance() && NSThread::isMainThread(); }

void processPending() { QCoreApplication::eventDispatcher()->processEvents(QEventLoop::AllEvents); }

void waitAndProcess(int64_t nanoseconds, const std::function<void()>& beforeSleep) {
  constexpr int64_t millisecond = 1'000'000;
  QTimer alarm;
  alarm.setTimerType(Qt::PreciseTimer);
  // Rounds up, so that a short wait doesn't become a timer of 0: 1 ns gives 1 ms, 1,500,000 ns
  // give 2 ms.
  alarm.start(std::chrono::milliseconds((nanoseconds + millisecond - 1) / millisecond));
  auto dispatcher = QCoreApplication::eventDispatcher();
  auto connection = QObject::connect(dispatcher, &QAbstractEventDispatcher::aboutToBlock, beforeSleep);
  dispatcher->processEvents(QEventLoop::AllEvents | QEventLoop::WaitForMoreEvents);
  // The dispatcher outlives this call, and a connection left behind would go on calling
  // `beforeSleep`.
  QObject::disconnect(connection);
}

void wakeEventThread() { QCoreApplication::eventDispatcher()->wakeUp(); }

}  // namespace DesktopEvents
