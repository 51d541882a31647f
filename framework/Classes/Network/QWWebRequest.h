// A request to a web server. The shared manager runs it. The response is converted to a value that depends on its MIME
// type, or it is written to a file. The completion is called on the main thread when the request has succeeded or
// failed, but not if it was cancelled. Create and use requests on the main thread.
#pragma once
#include <atomic>
#include <mutex>

#include "framework/Classes/Network/PartialDownload.h"
#include "platform/Foundation/Files/NSFileHandle.h"
#include "platform/Foundation/Web/NSURLConnection.h"

class QWWebRequestManager;

// Converts the response's value on a background thread. If it returns null, the value is used unchanged.
using QWWebRequestTransform = std::function<Object(const Object& value)>;
// `error` is null for a status such as 404, so check the response's status code as well.
using QWWebRequestCompletion =
    std::function<void(const Object& value, const Ref<NSHTTPURLResponse>& response, const Ref<NSError>& error)>;

class QWWebRequest : public NSObject, public NSURLConnectionDelegate {
  OBJECT(QWWebRequest, NSObject)
  // Allows requests to be created from an NSURLRequest or from a URL. `parameters` are appended as the URL's query.
  struct Source {
    Source(const Ref<NSURLRequest>& request) : request(request) {}
    Source(const Ref<NSMutableURLRequest>& request) : request(request) {}
    Source(const Ref<NSURL>& url) : request(make<NSURLRequest>(url)) {}
    Ref<NSURLRequest> request;
  };
  void init(const Source& source, const Dictionary& parameters, QWWebRequestTransform transform,
            QWWebRequestCompletion completion);
  // Writes the response to a file. If the file already exists, only the rest is requested, if the server supports that.
  void init(const Source& source, const Dictionary& parameters, const String& downloadPath,
            QWWebRequestCompletion completion);
  void init(const Source& source, const Dictionary& parameters, QWWebRequestCompletion completion = {});
  void init(const Source& source, QWWebRequestTransform transform, QWWebRequestCompletion completion);
  void init(const Source& source, QWWebRequestCompletion completion);
  void init(QWWebRequestCompletion completion);  // the URL is set later
  void dealloc() override;

  // Creates a request with the arguments of one of the `init` functions, and starts it. The manager retains it while it
  // runs, so store it only if you may want to cancel it.
  template <class... A>
  static Ref<QWWebRequest> scheduledRequest(A&&... arguments) {
    auto request = make<QWWebRequest>(std::forward<A>(arguments)...);
    request->start();
    return request;
  }

  void start();
  void cancel();  // calls the cancel block, but not the completion
  void setValueForHTTPHeaderField(const String& value, Key field);

  // `expectFile` sets what is known about a partly downloaded file. The file block is called on the connection's thread
  // before new data is written, so this information can be stored for the next time.
  void expectFile(const PartialDownload& file) { file_ = file; }
  void setFileBlock(std::function<void(const PartialDownload& file)> block) { fileBlock_ = std::move(block); }

  PROPERTY(Ref<NSMutableURLRequest>, request, setRequest)
  READONLY(Ref<NSURL>, URL)
  PROPERTY(String, downloadPath, setDownloadPath, Copy)
  PROPERTY(Ref<NSURLCredential>, credential, setCredential)       // used for the first authentication challenge
  PROPERTY(Weak<NSURLConnectionDelegate>, delegate, setDelegate)  // also receives the events of the connection
  PROPERTY(QWWebRequestCompletion, completionBlock, setCompletionBlock)
  PROPERTY(QWWebRequestTransform, transformBlock, setTransformBlock)
  PROPERTY(std::function<void()>, cancelBlock, setCancelBlock)

  READONLY(Ref<NSURLConnection>, connection)  // of the last start; null after the request was cancelled or paused
  READONLY(Ref<NSHTTPURLResponse>, response)
  READONLY(double, progress)        // from 0 to 1; includes the part of a file that was downloaded earlier
  READONLY(uint64_t, retriesCount)  // timeouts of downloads and GET requests; the first three restart the request
  READONLY(bool, isCancelled)       // true when the request was cancelled or its result was reported
  READONLY(bool, isPaused)

  // These functions are called by the manager.
  void setManager(const Ref<QWWebRequestManager>& manager) { manager_ = manager; }
  void
  resetBeforeStart();  // clears the previous attempt, so a waiting request can be cancelled even if it has run before
  void startOnRunLoop(const Ref<NSRunLoop>& loop);
  void pause();  // stops until the next start; a response that is already complete is still reported

  // The block is called when no result will be reported any more, because the request was cancelled or removed from the
  // manager's queue.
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
  struct Attempt;  // one transfer of the request, from its start to its end; a retry is a new attempt
  using AttemptRef = std::shared_ptr<Attempt>;

  void start(const Ref<NSRunLoop>& loop, const AttemptRef& previous);
  void createConnection(Attempt& attempt);
  bool endAttemptIfCurrent(const AttemptRef& attempt);
  AttemptRef currentAttempt() const;
  AttemptRef activeAttemptOf(const Ref<NSURLConnection>& connection) const;

  // These functions are called on the connection's thread.
  void prepareFileForResponse(const AttemptRef& attempt);
  void receiveBodyInMemory(Attempt& attempt);
  void restartDownload(const AttemptRef& attempt);
  bool retryAfterTimeout(const AttemptRef& attempt);

  void decodeResponse(const AttemptRef& attempt);
  void reportResult(const AttemptRef& attempt, const Object& value, const Ref<NSError>& error);

  Weak<QWWebRequestManager> manager_;
  std::function<void()> abandonedBlock_;
  std::atomic<double> progress_{0};
  std::atomic<uint64_t> retries_{0};
  PartialDownload file_;
  std::function<void(const PartialDownload&)> fileBlock_;
  bool hasRestarted_ = false;

  mutable std::mutex lock_;
  AttemptRef attempt_;
  bool cancelled_ = false, paused_ = false;
};
