#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// A request to a server, over HTTP or HTTPS. It advances once per frame:
//   auto request = HttpRequest::Get(url);
//   request->Send();
//   co_await request;
//   if (request->Error().empty()) …
// A running request keeps itself alive.
class HttpRequest : public std::enable_shared_from_this<HttpRequest> {
 public:
  static std::shared_ptr<HttpRequest> Get(std::string url);                    // fails if no data arrives for 30 s
  static std::shared_ptr<HttpRequest> Put(std::string url, std::string body);  // no time limit once connected; see Abort
  ~HttpRequest();

  // ---- before Send
  void SetHeader(const std::string& name, const std::string& value);  // throws std::invalid_argument for line breaks
  void SetExpectContinue(bool on) { expectContinue = on; }  // true: waits for the server's consent before it sends the body

  // ---- progress
  void Send();   // may be called once
  void Abort();  // ends the request with the error "Request aborted"
  bool IsDone() const { return isDone; }
  float UploadProgress() const { return uploadProgress; }      // 0 to 1
  float DownloadProgress() const { return downloadProgress; }  // 0 to 1; 0 until the end if the server doesn't report the size

  // ---- the response, once the request is done
  // Returns "" for any complete response, otherwise an error message. Callers search it for "resolve host" (unknown server),
  // "internet connection" (this device is offline) and "Request timeout".
  const std::string& Error() const { return error; }
  int Status() const { return status; }  // such as 200; 0: no complete response
  const std::string& Body() const { return responseBody; }
  static constexpr size_t maxResponseSize = 64 << 20;  // bytes after decompression; larger responses are an error

  // ---- all requests
  static std::shared_ptr<const HttpRequest> Running();  // the oldest; null if none is running
  static bool IsAnyRunning() { return Running() != nullptr; }
  static void AbortAll();
  static void Poll();  // called once per frame
  // Trusts a server without a certificate authority by the digest of its public key, "sha256//…".
  // url: "https://192.168.0.5:8147/"
  static void Trust(const std::string& url, const std::string& publicKey);

 private:
  enum class Method : uint8_t { Get, Put };
  class Transfer;

  HttpRequest(Method method, std::string url, std::string body);
  void Finish(int result);  // result: a CURLcode

  const Method method;
  const std::string url;
  const std::string requestBody;
  std::vector<std::string> headers;  // "name: value"
  bool hasContentType = false;       // `headers` contains a "Content-Type"
  bool expectContinue = false;

  std::unique_ptr<Transfer> transfer;  // while the request is running
  bool isSent = false;
  bool isDone = false;
  float uploadProgress = 0;
  float downloadProgress = 0;

  std::string error;
  int status = 0;
  std::string responseBody;
};

}  // namespace engine
