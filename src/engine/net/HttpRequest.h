#pragma once
#include <cstdint>
#include <memory>
#include <string>

namespace engine {

// One request to a server, over http or https. It goes on between frames, once in each, and ends on the main thread:
//   auto request = HttpRequest::Get(address);  request->Send();  co_await request;  if (request->Error().empty()) …
// Nobody needs to hold it while it runs.
class HttpRequest : public std::enable_shared_from_this<HttpRequest> {
 public:
  static std::shared_ptr<HttpRequest> Get(std::string address);  // ends when nothing has come for 30 s
  static std::shared_ptr<HttpRequest> Put(std::string address, std::string body);
  ~HttpRequest();

  void SetHeader(const std::string& name, const std::string& value);  // a line break in either: std::invalid_argument
  void SetExpectContinue(bool on) { expectContinue = on; }            // asks the server before it sends the body
  void Send();                                                        // once
  void Abort();                                                       // ends it with the error "Request aborted"
  static void AbortAll();                                             // that run
  // No authority knows that server, but its public key has this digest, "sha256//…". address: "https://192.168.0.5:8147/"
  static void Trust(const std::string& address, const std::string& key);

  bool IsDone() const { return done; }
  float UploadProgress() const { return upload; }      // 0 to 1
  float DownloadProgress() const { return download; }  // 0 to 1; 0 until the end when the server doesn't tell the size
  int Status() const { return status; }                // of the answer, 200 for instance; 0: there was none
  const std::string& Body() const { return answer; }
  static constexpr size_t largestAnswer = 64 << 20;  // bytes, unpacked; a larger one is an error
  // "" for any complete answer. Without one it holds "resolve host", "internet connection" or "Request timeout" in those cases.
  const std::string& Error() const { return error; }

  static void Poll();  // by the frame
  static bool IsAnyRunning() { return bool(Running()); }
  static std::shared_ptr<const HttpRequest> Running();  // the oldest; none: all are done

 private:
  struct Transfer;  // what the library below keeps
  HttpRequest(std::string address, std::string method, std::string body);
  void End(int result);
  std::string address, method, body, answer, error;
  std::unique_ptr<Transfer> transfer;
  bool hasType = false, expectContinue = false, sent = false, done = false;
  float upload = 0, download = 0;
  int status = 0;
};

}  // namespace engine
