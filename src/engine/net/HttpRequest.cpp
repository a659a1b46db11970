#include "engine/net/HttpRequest.h"
#include <curl/curl.h>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "engine/device/Device.h"

namespace engine {

static Static<std::vector<std::shared_ptr<HttpRequest>>> running;
// Digests of public keys, by the beginning of the URLs for which HttpRequest::Trust has set them.
static Static<std::map<std::string, std::string>> pinnedKeys;

// ---- a transfer by the library libcurl

// Returns the library's handle for all running transfers. A transfer's own handle is called `easy`.
static CURLM* Multi() {
  static CURLM* const multi = [] {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    return curl_multi_init();
  }();
  return multi;
}

class HttpRequest::Transfer {
 public:
  explicit Transfer(HttpRequest& request);  // starts the transfer, which writes its progress and response to the request
  ~Transfer();
  int ResponseStatus() const;

 private:
  template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(easy, option, value); }
  void AddHeader(const std::string& line) { headers = curl_slist_append(headers, line.c_str()); }
  void SetServer(const std::string& url);
  void SetTimeout();
  void SetBody(const HttpRequest& request);
  void SetCallbacks(HttpRequest& request);

  CURL* const easy = curl_easy_init();
  curl_slist* headers = nullptr;
};

HttpRequest::Transfer::Transfer(HttpRequest& request) {
  SetServer(request.url);
  for (const std::string& line : request.headers) AddHeader(line);
  if (request.method == Method::Put) SetBody(request);
  else SetTimeout();  // code that uses Put has timeouts of its own
  Set(CURLOPT_HTTPHEADER, headers);
  SetCallbacks(request);
  curl_multi_add_handle(Multi(), easy);
}

HttpRequest::Transfer::~Transfer() {
  curl_multi_remove_handle(Multi(), easy);
  curl_easy_cleanup(easy);
  curl_slist_free_all(headers);
}

// Returns true for a server on this machine, which is mostly the game's own.
static bool IsOnThisMachine(const std::string& url) {
  for (const std::string_view server : {"http://127.0.0.1", "http://localhost"}) {
    if (!url.starts_with(server)) continue;
    const std::string_view rest = std::string_view(url).substr(server.size());
    if (rest.empty() || rest.starts_with(':') || rest.starts_with('/')) return true;  // excludes "localhost.example"
  }
  return false;
}

void HttpRequest::Transfer::SetServer(const std::string& url) {
  Set(CURLOPT_URL, url.c_str());
  Set(CURLOPT_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_FOLLOWLOCATION, 1L);
  Set(CURLOPT_MAXREDIRS, 10L);
  Set(CURLOPT_CONNECTTIMEOUT, 30L);  // s
  Set(CURLOPT_NOSIGNAL, 1L);
  if (IsOnThisMachine(url)) {
    Set(CURLOPT_NOPROXY, "*");  // a proxy would look for the server on its own machine
  } else {
    // "" stands for all compressions that the library supports. Within one machine, they would take longer than they save.
    Set(CURLOPT_ACCEPT_ENCODING, "");
  }
  for (const auto& [server, publicKey] : pinnedKeys) {
    if (!url.starts_with(server)) continue;
    Set(CURLOPT_PINNEDPUBLICKEY, publicKey.c_str());
    Set(CURLOPT_SSL_VERIFYPEER, 0L);  // the pinned key replaces the checks of the certificate
    Set(CURLOPT_SSL_VERIFYHOST, 0L);
  }
}

void HttpRequest::Transfer::SetTimeout() {
  Set(CURLOPT_LOW_SPEED_LIMIT, 1L);  // bytes/s
  Set(CURLOPT_LOW_SPEED_TIME, 30L);  // s
}

void HttpRequest::Transfer::SetBody(const HttpRequest& request) {
  Set(CURLOPT_CUSTOMREQUEST, "PUT");
  Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.requestBody.size()));
  Set(CURLOPT_POSTFIELDS, request.requestBody.data());
  // A name without a value removes a header that the library would add: "Expect" for large bodies, and a "Content-Type" that
  // declares the body to be a form.
  AddHeader(request.expectContinue && !request.requestBody.empty() ? "Expect: 100-continue" : "Expect:");
  if (!request.hasContentType) AddHeader("Content-Type:");
}

void HttpRequest::Transfer::SetCallbacks(HttpRequest& request) {
  const auto onData = [](char* data, size_t size, size_t count, void* target) -> size_t {
    std::string& body = static_cast<HttpRequest*>(target)->responseBody;
    if (body.size() + size * count > maxResponseSize) return 0;  // aborts the transfer with CURLE_WRITE_ERROR
    body.append(data, size * count);
    return size * count;
  };
  const auto onProgress = [](void* target, curl_off_t downloadSize, curl_off_t downloaded, curl_off_t, curl_off_t uploaded) {
    auto* progress = static_cast<HttpRequest*>(target);
    if (downloadSize > 0) progress->downloadProgress = float(downloaded) / float(downloadSize);
    progress->uploadProgress = progress->requestBody.empty() ? 1 : float(uploaded) / float(progress->requestBody.size());
    return 0;  // continues the transfer
  };
  Set(CURLOPT_WRITEFUNCTION, +onData);
  Set(CURLOPT_WRITEDATA, &request);
  Set(CURLOPT_XFERINFOFUNCTION, +onProgress);
  Set(CURLOPT_XFERINFODATA, &request);
  Set(CURLOPT_NOPROGRESS, 0L);
  Set(CURLOPT_PRIVATE, &request);  // lets Poll find the request of a finished transfer
}

int HttpRequest::Transfer::ResponseStatus() const {
  long status = 0;
  curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
  return int(status);
}

// ---- a request

HttpRequest::HttpRequest(Method method, std::string url, std::string body)
    : method(method), url(std::move(url)), requestBody(std::move(body)) {}
HttpRequest::~HttpRequest() = default;

std::shared_ptr<HttpRequest> HttpRequest::Get(std::string url) {
  return std::shared_ptr<HttpRequest>(new HttpRequest(Method::Get, std::move(url), ""));
}
std::shared_ptr<HttpRequest> HttpRequest::Put(std::string url, std::string body) {
  return std::shared_ptr<HttpRequest>(new HttpRequest(Method::Put, std::move(url), std::move(body)));
}

void HttpRequest::SetHeader(const std::string& name, const std::string& value) {
  if ((name + value).find_first_of("\r\n") != name.npos) throw std::invalid_argument("a header can't contain a line break");
  headers.push_back(value.empty() ? name + ";" : name + ": " + value);  // the library sends "name;" as a header with an empty value
  hasContentType |= EqualIgnoringCase(name, "Content-Type");
}

void HttpRequest::Send() {
  if (isSent) throw std::logic_error("a request can only be sent once");
  isSent = true;
  if (isDone) return;  // aborted before it was sent
  transfer = std::make_unique<Transfer>(*this);
  running.push_back(shared_from_this());
}

void HttpRequest::Abort() {
  if (!isDone) Finish(CURLE_ABORTED_BY_CALLBACK);
}

void HttpRequest::Finish(int result) {
  const std::shared_ptr<HttpRequest> self = shared_from_this();  // `running` may hold the last reference
  const auto hasNetwork = [] { return Device::GetReachability() != Reachability::None; };
  switch (result) {
    case CURLE_OK:
      status = transfer->ResponseStatus();
      uploadProgress = 1;
      downloadProgress = 1;
      break;
    case CURLE_ABORTED_BY_CALLBACK: error = "Request aborted"; break;
    case CURLE_OPERATION_TIMEDOUT: error = "Request timeout"; break;
    case CURLE_WRITE_ERROR: error = "The response from " + url + " is too large"; break;  // see maxResponseSize
    case CURLE_COULDNT_RESOLVE_HOST: error = "Cannot resolve host of " + url; break;
    case CURLE_COULDNT_CONNECT: error = hasNetwork() ? "Cannot connect to " + url : "No internet connection"; break;
    default: error = curl_easy_strerror(CURLcode(result));
  }
  isDone = true;
  transfer.reset();
  std::erase(running, self);
}

// ---- all requests

std::shared_ptr<const HttpRequest> HttpRequest::Running() { return running.empty() ? nullptr : running.front(); }

void HttpRequest::AbortAll() {
  while (!running.empty()) running.back()->Abort();
}

void HttpRequest::Trust(const std::string& url, const std::string& publicKey) { pinnedKeys[url] = publicKey; }

void HttpRequest::Poll() {
  if (running.empty()) return;
  // Scripted runs wait up to 16 ms for the server. Otherwise their game time would run ahead of it.
  if (!Clock::isRealTime) curl_multi_poll(Multi(), nullptr, 0, 16, nullptr);
  int unusedCount = 0;
  curl_multi_perform(Multi(), &unusedCount);
  while (const CURLMsg* message = curl_multi_info_read(Multi(), &unusedCount)) {
    if (message->msg != CURLMSG_DONE) continue;
    HttpRequest* request = nullptr;
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
    const CURLcode result = message->data.result;  // Finish destroys the transfer, and the message with it
    request->Finish(result);
  }
}
static const EveryFrame poll(&HttpRequest::Poll);

}  // namespace engine
