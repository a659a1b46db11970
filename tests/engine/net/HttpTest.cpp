#include <chrono>
#include "engine/net/HttpRequest.h"
#include "tests/HttpServer.h"
#include "tests/World.h"

using namespace engine;

namespace {
struct Http : testing::Test {
  HttpServer server;
  Http() {
    // Answers with two of the request's headers and its body: "X-Session|Expect|body"
    server.Put("/call", [](const httplib::Request& request, httplib::Response& response) {
      response.set_content(
          request.get_header_value("X-Session") + "|" + request.get_header_value("Expect") + "|" + request.body, "text/plain");
    });
    server.Get("/moved", [](const httplib::Request&, httplib::Response& response) { response.set_redirect("/here"); });
    server.Get("/here", [](const httplib::Request&, httplib::Response& response) { response.set_content("here", "text/plain"); });
    server.Get("/waiting",
        [](const httplib::Request&, httplib::Response&) { std::this_thread::sleep_for(std::chrono::milliseconds(300)); });
    server.Get("/slow", [](const httplib::Request&, httplib::Response& response) {
      std::this_thread::sleep_for(std::chrono::milliseconds(2500));
      response.set_content("here", "text/plain");
    });
    server.Get("/endless", [](const httplib::Request&, httplib::Response& response) {
      response.set_chunked_content_provider("text/plain",
          [more = std::string(1 << 20, 'x')](size_t, httplib::DataSink& sink) { return sink.write(more.data(), more.size()); });
    });
    server.Start();
  }
  std::string At(const char* path) const { return server.Address() + path; }
};
std::shared_ptr<HttpRequest> SendAndAwait(std::shared_ptr<HttpRequest> request) {
  request->Send();
  EXPECT_TRUE(world::Await([&] { return request->IsDone(); }));
  return request;
}
}  // namespace

TEST_F(Http, PutsABodyWithHeadersAndGetsTheAnswer) {
  auto request = HttpRequest::Put(At("/call"), std::string(100000, 'x'));
  request->SetHeader("X-Session", "-");
  request->SetExpectContinue(true);
  SendAndAwait(request);
  EXPECT_EQ(request->Error(), "");
  EXPECT_EQ(request->Status(), 200);
  EXPECT_EQ(request->Body(), "-|100-continue|" + std::string(100000, 'x'));
  EXPECT_EQ(request->UploadProgress(), 1);
  EXPECT_EQ(request->DownloadProgress(), 1);
  EXPECT_EQ(SendAndAwait(HttpRequest::Put(At("/call"), ""))->Body(), "||");
  EXPECT_THROW(request->SetHeader("X-Session", "a\r\nHost: b"), std::invalid_argument);
}

TEST_F(Http, FollowsRedirectsAndReportsTheStatus) {
  EXPECT_EQ(SendAndAwait(HttpRequest::Get(At("/moved")))->Body(), "here");
  auto missing = SendAndAwait(HttpRequest::Get(At("/nowhere")));
  EXPECT_EQ(missing->Status(), 404);
  EXPECT_TRUE(missing->Error().empty());
}

// The proxy is set before the server's threads start, since they may read the environment.
struct Proxy {
  Proxy() { setenv("http_proxy", "http://127.0.0.1:1", /*overwrite=*/true); }  // no proxy listens there
  ~Proxy() { unsetenv("http_proxy"); }
};
struct HttpWithProxy : Proxy, Http {};

TEST_F(HttpWithProxy, RequestsToThisMachineBypassTheProxy) {
  EXPECT_EQ(SendAndAwait(HttpRequest::Get(At("/here")))->Body(), "here");
}

TEST_F(Http, ASlowAnswerIsNoError) {
  const auto slow = SendAndAwait(HttpRequest::Get(At("/slow")));
  EXPECT_EQ(slow->Error(), "");
  EXPECT_EQ(slow->Body(), "here");
}

TEST_F(Http, ErrorsNameTheirCause) {
  auto aborted = HttpRequest::Get(At("/waiting"));
  aborted->Send();
  world::Frames(3);
  aborted->Abort();
  EXPECT_TRUE(aborted->IsDone());
  EXPECT_EQ(aborted->Error(), "Request aborted");
  EXPECT_EQ(aborted->Status(), 0);
  EXPECT_THAT(SendAndAwait(HttpRequest::Get(At("/endless")))->Error(), testing::HasSubstr("too large"));
  EXPECT_THAT(SendAndAwait(HttpRequest::Get("http://nobody.invalid/"))->Error(), testing::HasSubstr("resolve host"));
  EXPECT_NE(SendAndAwait(HttpRequest::Get("http://127.0.0.1:1/"))->Error(), "") << "no server listens there";
  EXPECT_NE(SendAndAwait(HttpRequest::Get("file:///etc/passwd"))->Error(), "") << "only HTTP is allowed";
}
