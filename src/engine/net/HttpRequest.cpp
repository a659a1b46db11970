#include "engine/net/HttpRequest.h"
#include <curl/curl.h>
#include "engine/core/Frame.h"
#include "engine/core/Static.h"
#include "engine/core/Text.h"
#include "engine/device/Device.h"

namespace engine {

// Returns the library's handle for all running transfers. `easy`, below, is that of a single one.
static CURLM* Multi() {
  static CURLM* const multi = [] {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    return curl_multi_init();
  }();
  return multi;
}
static Static<std::vector<std::shared_ptr<HttpRequest>>> running;
// For servers whose certificate no authority has signed: digest of the public key, by the beginning of the URL. See Trust.
static Static<std::map<std::string, std::string>> pinnedKeys;

struct HttpRequest::Transfer {
  CURL* easy = curl_easy_init();
  curl_slist* headers = nullptr;
  ~Transfer() {
    curl_multi_remove_handle(Multi(), easy);
    curl_easy_cleanup(easy);
    curl_slist_free_all(headers);
  }
  void AddHeader(const std::string& line) { headers = curl_slist_append(headers, line.c_str()); }
  template <class T> void Set(CURLoption option, T value) { curl_easy_setopt(easy, option, value); }
  void SetServer(const std::string& url);
  void SetBody(const HttpRequest& request);
  void SetCallbacks(HttpRequest& request);

  static size_t OnBody(char* data, size_t size, size_t count, void* userData) {
    std::string& response = static_cast<HttpRequest*>(userData)->response;
    if (response.size() + size * count > maxResponseSize) return 0;  // aborts the transfer
    response.append(data, size * count);
    return size * count;
  }
  static int OnProgress(void* userData, curl_off_t downTotal, curl_off_t down, curl_off_t, curl_off_t up) {
    auto* request = static_cast<HttpRequest*>(userData);
    if (downTotal > 0) request->downloadProgress = float(down) / float(downTotal);
    request->uploadProgress = request->requestBody.empty() ? 1 : float(up) / float(request->requestBody.size());
    return 0;
  }
};

HttpRequest::HttpRequest(std::string url, std::string method, std::string body)
    : url(std::move(url)), method(std::move(method)), requestBody(std::move(body)), transfer(new Transfer) {}
HttpRequest::~HttpRequest() = default;
std::shared_ptr<HttpRequest> HttpRequest::Get(std::string url) {
  return std::shared_ptr<HttpRequest>(new HttpRequest(std::move(url), "GET", ""));
}
std::shared_ptr<HttpRequest> HttpRequest::Put(std::string url, std::string body) {
  return std::shared_ptr<HttpRequest>(new HttpRequest(std::move(url), "PUT", std::move(body)));
}

void HttpRequest::SetHeader(const std::string& name, const std::string& value) {
  if ((name + value).find_first_of("\r\n") != name.npos) throw std::invalid_argument("a header can't contain a line break");
  // "name;" is the library's notation for a header with an empty value.
  if (transfer) transfer->AddHeader(value.empty() ? name + ";" : name + ": " + value);
  hasContentType |= EqualIgnoringCase(name, "Content-Type");
}

// Returns true for a server on this machine, which is mostly the game's own.
static bool IsOnThisMachine(const std::string& url) {
  for (const std::string_view server : {"http://127.0.0.1", "http://localhost"})
    if (url.starts_with(server) && (url.size() == server.size() || url[server.size()] == ':' || url[server.size()] == '/'))
      return true;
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
  for (auto& [server, publicKey] : pinnedKeys) {
    if (!url.starts_with(server)) continue;
    Set(CURLOPT_PINNEDPUBLICKEY, publicKey.c_str());
    Set(CURLOPT_SSL_VERIFYPEER, 0L);  // the pinned key replaces the checks of the certificate
    Set(CURLOPT_SSL_VERIFYHOST, 0L);
  }
}

void HttpRequest::Transfer::SetBody(const HttpRequest& request) {
  Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
  Set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.requestBody.size()));
  Set(CURLOPT_POSTFIELDS, request.requestBody.data());
  // "Expect:" alone removes this header, which the library adds to large bodies.
  AddHeader(request.expectContinue && !request.requestBody.empty() ? "Expect: 100-continue" : "Expect:");
  if (!request.hasContentType) AddHeader("Content-Type:");  // otherwise the library declares the body to be a form
}

void HttpRequest::Transfer::SetCallbacks(HttpRequest& request) {
  Set(CURLOPT_WRITEFUNCTION, &OnBody);
  Set(CURLOPT_WRITEDATA, &request);
  Set(CURLOPT_XFERINFOFUNCTION, &OnProgress);
  Set(CURLOPT_XFERINFODATA, &request);
  Set(CURLOPT_NOPROGRESS, 0L);
  Set(CURLOPT_PRIVATE, &request);
}

void HttpRequest::Send() {
  if (isSent) throw std::logic_error("a request can only be sent once");
  isSent = true;
  if (isDone) return;  // aborted before it was sent
  transfer->SetServer(url);
  if (method == "GET") {                         // callers of other methods have timeouts of their own
    transfer->Set(CURLOPT_LOW_SPEED_LIMIT, 1L);  // bytes/s
    transfer->Set(CURLOPT_LOW_SPEED_TIME, 30L);  // s
  } else transfer->SetBody(*this);
  transfer->Set(CURLOPT_HTTPHEADER, transfer->headers);
  transfer->SetCallbacks(*this);
  curl_multi_add_handle(Multi(), transfer->easy);
  running.push_back(shared_from_this());
}

void HttpRequest::Trust(const std::string& url, const std::string& publicKey) { pinnedKeys[url] = publicKey; }

void HttpRequest::Abort() {
  if (!isDone) Finish(CURLE_ABORTED_BY_CALLBACK);
}
std::shared_ptr<const HttpRequest> HttpRequest::Running() { return running.empty() ? nullptr : running.front(); }
void HttpRequest::AbortAll() {
  while (!running.empty()) running.back()->Abort();
}

void HttpRequest::Finish(int result) {
  const std::shared_ptr<HttpRequest> self = shared_from_this();  // `running` may hold the last reference
  long code = 0;
  curl_easy_getinfo(transfer->easy, CURLINFO_RESPONSE_CODE, &code);
  const auto hasNetwork = [] { return Device::GetReachability() != Reachability::None; };
  switch (result) {
    case CURLE_OK:
      status = int(code);
      uploadProgress = 1;
      downloadProgress = 1;
      break;
    case CURLE_ABORTED_BY_CALLBACK: error = "Request aborted"; break;
    case CURLE_OPERATION_TIMEDOUT: error = "Request timeout"; break;
    case CURLE_WRITE_ERROR: error = "The response from " + url + " is too large"; break;  // OnBody has refused it
    case CURLE_COULDNT_RESOLVE_HOST: error = "Cannot resolve host of " + url; break;
    case CURLE_COULDNT_CONNECT: error = hasNetwork() ? "Cannot connect to " + url : "No internet connection"; break;
    default: error = curl_easy_strerror(CURLcode(result));
  }
  isDone = true;
  transfer.reset();
  std::erase(running, self);
}

void HttpRequest::Poll() {
  if (running.empty()) return;
  int ignored = 0;
  // Scripted runs wait up to 16 ms for the server. Otherwise their game time would run ahead of it.
  if (!Clock::isRealTime) curl_multi_poll(Multi(), nullptr, 0, 16, nullptr);
  curl_multi_perform(Multi(), &ignored);
  while (CURLMsg* message = curl_multi_info_read(Multi(), &ignored)) {
    if (message->msg != CURLMSG_DONE) continue;
    HttpRequest* request = nullptr;
    const CURLcode result = message->data.result;  // the message is freed with the transfer
    curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &request);
    request->Finish(result);
  }
}
static const EveryFrame poll(&HttpRequest::Poll);

}  // namespace engine
