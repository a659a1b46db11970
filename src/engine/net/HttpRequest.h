#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

// A request to a server, over HTTP or HTTPS. It advances once per frame, and ends on the main thread:
//   auto request = HttpRequest::Get(url);  request->Send();  co_await request;  if (request->Error().empty()) …
// A running request keeps itself alive.
class HttpRequest : public std::enable_shared_from_this<HttpRequest> {
 public:
  static std::shared_ptr<HttpRequest> Get(std::string url);                    // fails if no data arrives for 30 s
  static std::shared_ptr<HttpRequest> Put(std::string url, std::string body);  // no time limit once connected; see Abort
  ~HttpRequest();

  void SetHeader(const std::string& name, const std::string& value);  // throws std::invalid_argument for line breaks
  void SetExpectContinue(bool on) { expectContinue = on; }            // asks the server before it sends the body
  void Send();                                                        // may be called once
  void Abort();                                                       // ends it with the error "Request aborted"
  static void AbortAll();
  // Trusts a server without a certificate authority by the digest of its public key, "sha256//…".
  // url: "https://192.168.0.5:8147/"
  static void Trust(const std::string& url, const std::string& publicKey);

  bool IsDone() const { return isDone; }
  float UploadProgress() const { return uploadProgress; }      // 0 to 1
  float DownloadProgress() const { return downloadProgress; }  // 0 to 1; 0 until the end if the server doesn't report the size
  int Status() const { return status; }                        // HTTP status of the answer, such as 200; 0: no answer
  const std::string& Body() const { return response; }         // body of the answer
  static constexpr size_t maxResponseSize = 64 << 20;          // bytes after decompression; larger answers are an error
  // Returns "" for any complete answer, otherwise an error message. Callers search it for "resolve host" (unknown server),
  // "internet connection" (this device is offline) and "Request timeout".
  const std::string& Error() const { return error; }

  static void Poll();  // called once per frame
  static bool IsAnyRunning() { return bool(Running()); }
  static std::shared_ptr<const HttpRequest> Running();  // the oldest; null if none is running

 private:
  struct Transfer;  // state of the library that sends it
  HttpRequest(std::string url, std::string method, std::string body);
  void Finish(int result);  // result: a CURLcode
  std::string url;
  std::string method;
  std::string requestBody;
  std::string response;
  std::string error;
  std::unique_ptr<Transfer> transfer;
  bool hasContentType = false;  // the caller has set this header
  bool expectContinue = false;
  bool isSent = false;
  bool isDone = false;
  float uploadProgress = 0;
  float downloadProgress = 0;
  int status = 0;
};

}  // namespace engine
