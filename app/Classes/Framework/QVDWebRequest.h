// One exchange with a server as an operation for queues. It keeps the answer and decodes it, or writes it into a file,
// and tells its delegate each step, on the main thread. It does not try again by itself.
#pragma once
#include "framework/Classes/Network/ContinuedFile.h"
#include "platform/Foundation/Files/NSOutputStream.h"
#include "platform/Foundation/RunLoops/NSOperation.h"
#include "platform/Foundation/Web/NSURLConnection.h"

class QVDWebRequest;

inline constexpr char QVDWebRequestHTTPErrorDomain[] = "QVDWebRequestHTTPErrorDomain";  // codes are those of the server

class QVDWebRequestDelegate {
 public:
  using Request = const Ref<QVDWebRequest>&;
  virtual void requestDidReceiveResponse(Request, const Ref<NSURLResponse>&) {}
  virtual void requestDidReceivePartialDataProgress(Request, const Data&, float) {}
  virtual void requestDidFinishLoading(Request) {}
  // Only what was kept in memory.
  virtual void requestDidReceiveDataWithResponseHeaders(Request, const Data&, const Dictionary&) {}
  virtual void requestDidReceiveValue(Request, const Object&) {}
  virtual void requestDidFailWithError(Request, const Ref<NSError>&) {}

 protected:
  ~QVDWebRequestDelegate() = default;
};

class QVDWebRequest : public NSOperation, public NSURLConnectionDelegate {
  OBJECT(QVDWebRequest, NSOperation)
  void init() override { init(nullptr); }
  void init(const Ref<NSURL>& url);
  static Ref<QVDWebRequest> requestWithURL(const Ref<NSURL>& url);  // empty for anything but http and https
  static Ref<QVDWebRequest> requestWithURLStringParams(const String& address, const Dictionary& params);
  static Ref<QVDWebRequest> requestWithURLStringParamsDelegate(const String& address, const Dictionary& params,
                                                               const Ref<QVDWebRequestDelegate>& delegate);
  static Ref<QVDWebRequest> requestWithMethodURLStringParamsDelegate(const String& method, const String& address,
                                                                     const Dictionary& params,
                                                                     const Ref<QVDWebRequestDelegate>& delegate);
  static Ref<NSMutableURLRequest> defaultURLRequestForURL(const Ref<NSURL>& url);
  static String defaultUserAgentString();
  static Ref<NSCachedURLResponse> cachedResponseForURL(const Ref<NSURL>& url);  // what an earlier request has brought

  void setMethod(const String& method) { request_->setHTTPMethod(method); }
  void setBodyData(const Data& data);
  void setBodyParams(const Dictionary& params);  // as a form
  void setBasicAuthWithUsernamePassword(const String& username, const String& password);
  // The answer goes to the end of the file, if that may not be replaced.
  void setDestinationAllowOverwrite(const String& path, bool allowOverwrite);

  void startAsynchronous();  // on a queue that all of them share
  void start() override;
  void cancel() override;
  bool isConcurrent() const override { return true; }
  String description() const override;

  READONLY(Ref<NSURL>, URL)
  ACCESSORS(Dictionary, headers, setHeaders)  // what is set is added to those there are
  PROPERTY(Weak<QVDWebRequestDelegate>, delegate, setDelegate)
  PROPERTY(Object, userInfo, setUserInfo)  // for the caller
  PROPERTY(String, username, setUsername, Copy)
  PROPERTY(String, password, setPassword, Copy)
  PROPERTY(String, destinationPath, setDestinationPath, Copy)
  PROPERTY(bool, allowDestinationOverwrite, setAllowDestinationOverwrite)
  void setDestinationFile(const ContinuedFile& file) { destinationFile_ = file; }  // what is known of one begun before
  // For a film, say: pages, JSON and XML that come in its place are a failure, and leave the destination as it is. So
  // is a list of its parts, which can be played, but not kept as one file.
  PROPERTY(bool, refusesPages, setRefusesPages)

  PROPERTY(Ref<NSHTTPURLResponse>, response, setResponse)
  PROPERTY(Ref<NSURLConnection>, connection, setConnection)
  PROPERTY(Ref<NSMutableData>, receivedData, setReceivedData)
  PROPERTY(Ref<NSOutputStream>, destinationStream, setDestinationStream)

  static bool isFileStatus(int64_t status);  // or a part of it, to its destination
  // The file is whole, now or since before.
  bool isDestinationComplete() const;
  static Ref<NSError> errorForStatusCode(int64_t status);
  static bool isPermanentFailure(int64_t status);  // which doesn't pass by itself

  void connectionDidReceiveAuthenticationChallenge(const Ref<NSURLConnection>& connection,
                                                   const Ref<NSURLAuthenticationChallenge>& challenge) override;
  void connectionDidReceiveResponse(const Ref<NSURLConnection>& connection,
                                    const Ref<NSURLResponse>& response) override;
  void connectionDidReceiveData(const Ref<NSURLConnection>& connection, const Data& data) override;
  void connectionDidFinishLoading(const Ref<NSURLConnection>& connection) override;
  void connectionDidFailWithError(const Ref<NSURLConnection>& connection, const Ref<NSError>& error) override;

 private:
  void beginRequest();
  void connect();
  bool openDestination();
  void overwriteDestinationLater();
  bool writeToDestination(const Data& data);
  bool isWebPage(std::string_view beginning) const;
  void requestWholeFile();
  void rejectWrongFile();
  bool exceedsContentRange() const;
  void decodeResponse();
  void fail(const Ref<NSError>& error);
  void endRequest();
  void notifyDelegate(std::function<void(QVDWebRequestDelegate&, const Ref<QVDWebRequest>&)> what);

  Ref<NSMutableURLRequest> request_;
  std::atomic<bool> wasStarted_{false};
  ContinuedFile destinationFile_;
  bool overwritesDestination_ = false;             // what the file holds, as soon as something comes
  int64_t existingBytes_ = 0, receivedBytes_ = 0;  // bytes: in the file before this answer, and of the answer
};
