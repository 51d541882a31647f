#include "catalogue/HTTPServer.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <signal.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>
#include <optional>
#include <system_error>

#include "catalogue/Letters.h"

namespace {

constexpr size_t longestHead = 1 << 16, longestBody = 1 << 26;

std::string_view trimmed(std::string_view text) {
  auto from = text.find_first_not_of(" \t"), to = text.find_last_not_of(" \t");
  return from == text.npos ? "" : text.substr(from, to - from + 1);
}
// Returns the text before `mark`, and removes both from the front of `text`. If the mark is missing, that is all of the
// text.
std::string_view takeUntil(std::string_view& text, std::string_view mark) {
  auto at = std::min(text.find(mark), text.size());
  auto part = text.substr(0, at);
  text.remove_prefix(std::min(at + mark.size(), text.size()));
  return part;
}
std::optional<size_t> number(std::string_view digits, int base = 10) {
  size_t value;
  auto [end, fault] = std::from_chars(digits.data(), digits.data() + digits.size(), value, base);
  if (fault != std::errc() || end != digits.data() + digits.size()) return {};
  return value;
}

std::string_view reason(int status) {
  static constexpr std::pair<int, std::string_view> known[] = {{200, "OK"},
                                                               {201, "Created"},
                                                               {204, "No Content"},
                                                               {206, "Partial Content"},
                                                               {302, "Found"},
                                                               {303, "See Other"},
                                                               {304, "Not Modified"},
                                                               {400, "Bad Request"},
                                                               {401, "Unauthorized"},
                                                               {403, "Forbidden"},
                                                               {404, "Not Found"},
                                                               {416, "Range Not Satisfiable"},
                                                               {500, "Internal Server Error"},
                                                               {503, "Service Unavailable"}};
  for (auto& [code, text] : known)
    if (code == status) return text;
  return "Other";
}

}  // namespace

std::string withoutEscapes(std::string_view text) {
  std::string result;
  for (size_t at = 0; at < text.size(); ++at) {
    auto byte = text[at] == '%' && at + 2 < text.size() ? number(text.substr(at + 1, 2), 16) : std::nullopt;
    if (byte) at += 2;
    result += byte ? char(*byte) : text[at];
  }
  return result;
}

std::string HTTPRequest::header(const std::string& name) const {
  auto found = headers.find(inSmallLetters(name));
  return found == headers.end() ? "" : found->second;
}
std::map<std::string, std::string> parametersOf(std::string_view text) {
  std::string spaced(text);
  std::replace(spaced.begin(), spaced.end(), '+', ' ');
  std::map<std::string, std::string> result;
  for (std::string_view rest = spaced; !rest.empty();) {
    auto value = takeUntil(rest, "&");
    auto name = takeUntil(value, "=");
    result[withoutEscapes(name)] = withoutEscapes(value);
  }
  return result;
}

// ---- reading a request

bool HTTPExchange::readMore() {
  char part[16384];
  auto count = secure_ ? SSL_read(secure_, part, sizeof part) : recv(socket_, part, sizeof part, 0);
  if (count > 0) rest_.append(part, size_t(count));
  return count > 0;
}
bool HTTPExchange::read() {
  size_t end;
  while ((end = rest_.find("\r\n\r\n")) == rest_.npos)
    if (rest_.size() > longestHead || !readMore()) return false;
  auto head = rest_.substr(0, end);
  rest_.erase(0, end + 4);
  request = {};
  if (parse(head) && readBody()) return true;
  if (open_) answer(400, "The request is invalid.");
  return false;
}
bool HTTPExchange::parse(std::string_view head) {
  auto line = takeUntil(head, "\r\n");
  request.method = takeUntil(line, " ");
  auto target = takeUntil(line, " ");
  request.path = takeUntil(target, "?");
  request.query = target;
  while (!head.empty()) {
    auto field = takeUntil(head, "\r\n");
    auto name = takeUntil(field, ":");
    request.headers[inSmallLetters(name)] = trimmed(field);
  }
  // A request to a proxy contains the complete URL.
  bool isAddress = request.path.starts_with("/") || request.path.starts_with("http://");
  return line.starts_with("HTTP/1.") && isAddress;
}
bool HTTPExchange::readBody() {
  auto contentLength = request.header("content-length");
  auto length = contentLength.empty() ? 0 : number(contentLength);
  if (!length || *length > longestBody || !request.header("transfer-encoding").empty()) return false;
  if (request.header("expect") == "100-continue") send("HTTP/1.1 100 Continue\r\n\r\n");
  while (rest_.size() < *length)
    if (!readMore()) return open_ = false;
  request.body = rest_.substr(0, *length);
  rest_.erase(0, *length);
  return true;
}

// ---- sending a response

void HTTPExchange::send(std::string_view bytes) {
  while (open_ && !bytes.empty()) {
    auto part = std::min<size_t>(bytes.size(), 1 << 20);
    auto count = secure_ ? SSL_write(secure_, bytes.data(), int(part)) : ::send(socket_, bytes.data(), part, 0);
    if (count > 0)
      bytes.remove_prefix(size_t(count));
    else
      open_ = false;
  }
}
static std::string headText(int status, const std::string& headers) {
  return "HTTP/1.1 " + std::to_string(status) + " " + std::string(reason(status)) + "\r\n" + headers + "\r\n";
}
void HTTPExchange::head(int status, const std::string& headers) { send(headText(status, headers)); }

void HTTPExchange::answer(int status, std::string_view body, const std::string& headers) {
  constexpr size_t smallBody = 1 << 16;  // up to this size, a body is sent together with its headers
  auto text = headText(status, headers + "Content-Length: " + std::to_string(body.size()) + "\r\n");
  if (request.method == "HEAD") body = {};
  if (body.size() <= smallBody) text += body;
  send(text);
  if (body.size() > smallBody) send(body);
}
void HTTPExchange::answerPart(std::string_view complete, const std::string& extraHeaders) {
  auto headers = extraHeaders + "Accept-Ranges: bytes\r\n";
  auto rangeHeader = request.header("range");
  auto all = "/" + std::to_string(complete.size());
  std::string_view rest = rangeHeader;
  auto unit = takeUntil(rest, "=");
  auto from = number(takeUntil(rest, "-"));
  auto last = rest.empty() ? SIZE_MAX : number(rest);
  if (unit != "bytes" || !from || !last || *last < *from) return answer(200, complete, headers);
  if (*from >= complete.size()) return answer(416, "", headers + "Content-Range: bytes *" + all + "\r\n");
  auto to = std::min(*last, complete.size() - 1);
  auto range = "Content-Range: bytes " + std::to_string(*from) + "-" + std::to_string(to) + all + "\r\n";
  answer(206, complete.substr(*from, to - *from + 1), headers + range);
}
void HTTPExchange::redirect(const std::string& address, int status) {
  answer(status, "", "Location: " + address + "\r\n");
}

void HTTPExchange::breakOff() { open_ = false; }
void HTTPExchange::reset() {
  linger atOnce{1, 0};
  setsockopt(socket_, SOL_SOCKET, SO_LINGER, &atOnce, sizeof atOnce);
  open_ = false;
}
void HTTPExchange::stall() {
  pollfd disconnection{socket_, POLLRDHUP, 0};
  poll(&disconnection, 1, -1);
  open_ = false;
}

// ---- the server

HTTPServer::HTTPServer(Handler handler) : handler_(std::move(handler)) { listen(); }

HTTPServer::HTTPServer(Handler handler, const Certificate& certificate) : handler_(std::move(handler)) {
  auto read = [](const std::string& text, auto function) {
    auto memory = BIO_new_mem_buf(text.data(), int(text.size()));
    auto result = function(memory, nullptr, nullptr, nullptr);
    BIO_free(memory);
    return result;
  };
  auto x509 = read(certificate.certificate, PEM_read_bio_X509);
  auto key = read(certificate.key, PEM_read_bio_PrivateKey);
  security_ = {SSL_CTX_new(TLS_server_method()), SSL_CTX_free};
  bool fits = SSL_CTX_use_certificate(security_.get(), x509) == 1 && SSL_CTX_use_PrivateKey(security_.get(), key) == 1;
  X509_free(x509);
  EVP_PKEY_free(key);
  if (!fits) throw std::invalid_argument("the server's certificate or key can't be used");
  listen();
}

void HTTPServer::setHTTP2(Speaker speak) {
  speakHTTP2_ = std::move(speak);
  auto choose = [](SSL*, const uint8_t** chosen, uint8_t* length, const uint8_t* offered, unsigned count, void*) {
    static constexpr uint8_t http2[] = {2, 'h', '2'};
    auto result = SSL_select_next_proto(const_cast<uint8_t**>(chosen), length, http2, sizeof http2, offered, count);
    return result == OPENSSL_NPN_NEGOTIATED ? SSL_TLSEXT_ERR_OK : SSL_TLSEXT_ERR_NOACK;
  };
  SSL_CTX_set_alpn_select_cb(security_.get(), choose, nullptr);
}

void HTTPServer::listen() {
  listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  socklen_t size = sizeof address;
  auto socketAddress = reinterpret_cast<sockaddr*>(&address);
  if (bind(listener_, socketAddress, size) || ::listen(listener_, 128) ||
      getsockname(listener_, socketAddress, &size)) {
    std::system_error fault(errno, std::generic_category(), "no port is free");
    close(listener_);
    throw fault;
  }
  port_ = ntohs(address.sin_port);
  acceptor_ = std::thread([this] { accept(); });
}

HTTPServer::~HTTPServer() {
  shutdown(listener_, SHUT_RDWR);
  acceptor_.join();
  close(listener_);
  std::unique_lock guard(lock_);
  for (auto connection : connections_) shutdown(connection, SHUT_RDWR);
  ended_.wait(guard, [&] { return connections_.empty(); });
}

std::string HTTPServer::address(const std::string& path) const {
  return (security_ ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(port_) + path;
}

void HTTPServer::accept() {
  sigset_t brokenPipe;  // without this, sending to a client that has disconnected would end the program
  sigemptyset(&brokenPipe);
  sigaddset(&brokenPipe, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
  for (;;) {
    int connection = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC);
    if (connection < 0 && errno == EINVAL) return;  // the destructor has shut down the listener
    if (connection < 0) continue;
    int yes = 1;
    setsockopt(connection, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    startConnection(connection, bool(security_));
  }
}
void HTTPServer::startConnection(int socket, bool isSecure) {
  std::lock_guard guard(lock_);
  connections_.insert(socket);
  std::thread([=, this] { serve(socket, isSecure); }).detach();
}
int HTTPServer::connect() {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) return -1;
  startConnection(ends[0], false);
  return ends[1];
}

void HTTPServer::serve(int socket, bool isSecure) {
  HTTPExchange exchange(socket);
  const uint8_t* protocol;
  unsigned chosen = 0;
  if (isSecure) {
    exchange.secure_ = SSL_new(security_.get());
    SSL_set_fd(exchange.secure_, socket);
    exchange.open_ = SSL_accept(exchange.secure_) == 1;
    SSL_get0_alpn_selected(exchange.secure_, &protocol, &chosen);
  }
  if (exchange.open_ && chosen) {
    speakHTTP2_(exchange.secure_, [this] { return connect(); });
    exchange.open_ = false;
  }
  while (exchange.open_ && exchange.read()) {
    handler_(exchange);
    if (inSmallLetters(exchange.request.header("connection")) == "close") break;
  }
  if (exchange.secure_) {
    if (exchange.open_) SSL_shutdown(exchange.secure_);
    SSL_free(exchange.secure_);
  }
  std::lock_guard guard(lock_);
  connections_.erase(socket);
  close(socket);
  ended_.notify_all();
}
