// One exchange with a server. It runs through the shared manager, turns the answer into a value by its type, or writes
// it into a file, and reports once, on the main thread, where it also belongs itself.
#pragma once
#include <atomic>
#include <mutex>

#include "framework/Classes/Network/ContinuedFile.h"
#include "platform/Foundation/Files/NSFileHandle.h"
#include "platform/Foundation/Web/NSURLConnection.h"

class QWWebRequestManager;

// Reshapes a value off the main thread; nothing leaves it as it was.
using QWWebRequestTransform = std::function<Object(const Object& value)>;
// An answer of 400 or more is no error: the response tells.
using QWWebRequestCompletion =
    std::function<void(const Object& value, const Ref<NSHTTPURLResponse>& response, const Ref<NSError>& error)>;

class QWWebRequest : public NSObject, public NSURLConnectionDelegate {
  OBJECT(QWWebRequest, NSObject)
  // From a whole URL request or from an address alone. The parameters are appended to it, as its query.
  struct Source {
    Source(const Ref<NSURLRequest>& request) : request(request) {}
    Source(const Ref<NSMutableURLRequest>& request) : request(request) {}
    Source(const Ref<NSURL>& url) : request(make<NSURLRequest>(url)) {}
    Ref<NSURLRequest> request;
  };
  void init(const Source& source, const Dictionary& parameters, QWWebRequestTransform transform,
            QWWebRequestCompletion completion);
  // Into a file, whose end it continues where the server still has the rest.
  void init(const Source& source, const Dictionary& parameters, const String& downloadPath,
            QWWebRequestCompletion completion);
  void init(const Source& source, const Dictionary& parameters, QWWebRequestCompletion completion = {});
  void init(const Source& source, QWWebRequestTransform transform, QWWebRequestCompletion completion);
  void init(const Source& source, QWWebRequestCompletion completion);
  void init(QWWebRequestCompletion completion);  // to an address that is set later
  void dealloc() override;

  // Made from the same arguments, and started. The manager keeps it; keep it too to cancel it.
  template <class... A>
  static Ref<QWWebRequest> scheduledRequest(A&&... arguments) {
    auto request = make<QWWebRequest>(std::forward<A>(arguments)...);
    request->start();
    return request;
  }

  void start();
  void cancel();  // the cancel block is called, and nothing else any more
  void setValueForHTTPHeaderField(const String& value, Key field);

  // What is known of a file that was begun before, and whoever keeps it for the next time. That one is told on the
  // connection's thread, each time before the file gets anything new.
  void expectFile(const ContinuedFile& file) { file_ = file; }
  void setFileBlock(std::function<void(const ContinuedFile& file)> block) { fileBlock_ = std::move(block); }

  PROPERTY(Ref<NSMutableURLRequest>, request, setRequest)
  READONLY(Ref<NSURL>, URL)
  PROPERTY(String, downloadPath, setDownloadPath, Copy)
  PROPERTY(Ref<NSURLCredential>, credential, setCredential)       // offered first when a server asks who we are
  PROPERTY(Weak<NSURLConnectionDelegate>, delegate, setDelegate)  // hears the connection too
  PROPERTY(QWWebRequestCompletion, completionBlock, setCompletionBlock)
  PROPERTY(QWWebRequestTransform, transformBlock, setTransformBlock)
  PROPERTY(std::function<void()>, cancelBlock, setCancelBlock)

  READONLY(Ref<NSURLConnection>, connection)  // of the last start, unless it was cancelled or paused
  READONLY(Ref<NSHTTPURLResponse>, response)
  READONLY(double, progress)        // 0 to 1 of the whole, also of a file that was begun before
  READONLY(uint64_t, retriesCount)  // after silence of the server
  READONLY(bool, isCancelled)       // it has reported or was cancelled
  READONLY(bool, isPaused)

  // For the manager.
  void setManager(const Ref<QWWebRequestManager>& manager) { manager_ = manager; }
  void resetBeforeStart();  // it may be cancelled again, whatever became of it before
  void startOnRunLoop(const Ref<NSRunLoop>& loop);
  void pause();  // until it is started again; an answer that has arrived is still reported

  // For whoever waits for the report: none comes any more, also where the manager has dropped it without a word.
  void setAbandonedBlock(std::function<void()> block) { abandonedBlock_ = std::move(block); }
  void notifyAbandoned();

  void connectionDidReceiveAuthenticationChallenge(const Ref<NSURLConnection>& connection,
                                                   const Ref<NSURLAuthenticationChallenge>& challenge) override;
  void connectionDidReceiveResponse(const Ref<NSURLConnection>& connection,
                                    const Ref<NSURLResponse>& response) override;
  void connectionDidReceiveData(const Ref<NSURLConnection>& connection, const Data& data) override;
  void connectionDidFinishLoading(const Ref<NSURLConnection>& connection) override;
  void connectionDidFailWithError(const Ref<NSURLConnection>& connection, const Ref<NSError>& error) override;

 private:
  struct Run;  // from a start to its end
  using RunRef = std::shared_ptr<Run>;

  void start(const Ref<NSRunLoop>& loop, const RunRef& former);
  void createConnection(Run& run);
  bool markEnded(const RunRef& run);
  RunRef currentRun() const;
  RunRef activeRunOf(const Ref<NSURLConnection>& connection) const;

  // On the connection's thread.
  void applyFileResponse(const RunRef& run);
  void receiveErrorInMemory(Run& run);
  void restartDownload(const RunRef& run);
  bool retryAfterTimeout(const RunRef& run);

  void convertResponse(const RunRef& run);
  void reportResult(const RunRef& run, const Object& value, const Ref<NSError>& error);

  Weak<QWWebRequestManager> manager_;
  std::function<void()> abandonedBlock_;
  std::atomic<double> progress_{0};
  std::atomic<uint64_t> retries_{0};
  ContinuedFile file_;
  std::function<void(const ContinuedFile&)> fileBlock_;
  bool hasRestarted_ = false;

  mutable std::mutex lock_;
  RunRef run_;
  bool cancelled_ = false, paused_ = false;
};
