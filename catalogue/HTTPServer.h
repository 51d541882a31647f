// A small HTTP or HTTPS server on this machine, with a thread for each connection. A handler answers the requests. It
// can also send raw bytes, break off or stall, to show how a client copes with a faulty server.
#pragma once
#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <string>
#include <string_view>
#include <thread>

#include "catalogue/Certificate.h"

struct HTTPRequest {
  std::string method, path, query, body;       // path and query are still percent-encoded
  std::map<std::string, std::string> headers;  // names are in lower case

  std::string header(const std::string& name) const;  // empty if the header is missing
};
std::string withoutEscapes(std::string_view text);
std::map<std::string, std::string> parametersOf(std::string_view text);  // parses a query string, or the body of a form

// A request, and the connection on which it is answered.
class HTTPExchange {
 public:
  HTTPRequest request;

  // Each header is a complete line: "Content-Type: text/plain\r\n".
  void answer(int status, std::string_view body, const std::string& headers = "");
  void answerPart(std::string_view complete, const std::string& headers = "");  // sends the requested range
  void redirect(const std::string& address, int status = 302);

  // These send a response piece by piece, which may be a faulty one.
  void head(int status, const std::string& headers);
  void send(std::string_view bytes);
  void breakOff();
  void reset();
  void stall();                          // sends nothing until the client disconnects or the server shuts down
  bool isOpen() const { return open_; }  // false once the connection has ended

 private:
  friend class HTTPServer;
  explicit HTTPExchange(int socket) : socket_(socket) {}
  bool read();
  bool readMore();
  bool parse(std::string_view head);
  bool readBody();

  int socket_;
  struct ssl_st* secure_ = nullptr;
  bool open_ = true;
  std::string rest_;  // received, but not parsed yet
};

class HTTPServer {
 public:
  using Handler = std::function<void(HTTPExchange&)>;

  // Listens on a free port. With a certificate, the server speaks HTTPS only. Throws std::system_error if no port is
  // free.
  explicit HTTPServer(Handler handler);
  HTTPServer(Handler handler, const Certificate& certificate);
  ~HTTPServer();  // closes all connections

  // Offers HTTP/2 to HTTPS clients, and calls `speak` for each client that chooses it. Each call of `connect` returns a
  // socket on which the handler answers HTTP/1.1 requests; the caller closes it. Call `setHTTP2` before the first
  // client connects.
  using Connect = std::function<int()>;
  using Speaker = std::function<void(struct ssl_st* client, const Connect& connect)>;
  void setHTTP2(Speaker speak);

  int port() const { return port_; }
  std::string address(const std::string& path = "") const;  // such as http://127.0.0.1:PORT/path

 private:
  void listen();
  void accept();
  void startConnection(int socket, bool isSecure);
  void serve(int socket, bool isSecure);
  int connect();

  Handler handler_;
  Speaker speakHTTP2_;
  std::shared_ptr<struct ssl_ctx_st> security_;
  int listener_ = -1, port_ = 0;
  std::thread acceptor_;

  std::mutex lock_;
  std::condition_variable ended_;
  std::set<int> connections_;
};
