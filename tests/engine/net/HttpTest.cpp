/*
 * Sends real requests to a server on this machine and checks the status, body and error that they
 * end with. A test first registers the server's answers, then starts it, and then passes a request
 * through Await, which sends it and runs the engine until the request is done. Failures of a
 * transfer show up as text in Error(), while a header that can't be sent throws at once.
 */
#include <chrono>
#include "engine/net/HttpRequest.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
using namespace engine;
using httplib::Request, httplib::Response;

// Each test sets what the server answers, and then starts it.
struct HttpTest : testing::Test {
  HttpServer server;

  void Serve(const char* path, const std::string& text) {
    // The handler keeps its own copy of the text, since it runs long after Serve has returned.
    server.Get(path, [text](const Request&, Response& response) { response.set_content(text, "text/plain"); });
  }
  std::shared_ptr<HttpRequest> Get(const char* path) const { return Await(HttpRequest::Get(server.Address() + path)); }

  // Sends a request, and returns it once it is done.
  static std::shared_ptr<HttpRequest> Await(std::shared_ptr<HttpRequest> request) {
    request->Send();
    // A failed wait is only recorded, so the caller still gets the request, which may then be
    // unfinished.
    EXPECT_TRUE(world::Await([&] { return request->IsDone(); }));
    return request;
  }
  static std::string ErrorOf(const std::string& url) { return Await(HttpRequest::Get(url))->Error(); }
};

// An address where no server listens: port 1 needs special rights.
static constexpr const char* noServer = "http://127.0.0.1:1";

// ---- requests

// The server answers with two of the request's headers and its body: "X-Session|Expect|body".
struct HttpPutTest : HttpTest {
  // The handler is registered before the start, and the server already runs when the body of a
  // test begins.
  HttpPutTest() {
    server.Put("/call", [](const Request& request, Response& response) {
      const std::string headers = request.get_header_value("X-Session") + "|" + request.get_header_value("Expect");
      response.set_content(headers + "|" + request.body, "text/plain");
    });
    server.Start();
  }
  std::shared_ptr<HttpRequest> CreateRequest(const std::string& body) const {
    return HttpRequest::Put(server.Address() + "/call", body);
  }
};

TEST_F(HttpPutTest, SendsHeadersAndBody) {
  // The server echoes the body and the test compares all of it, so a lost or repeated part of the
  // upload would be noticed.
  const std::string body(100000, 'x');
  const auto request = CreateRequest(body);
  request->SetHeader("X-Session", "-");
  request->SetExpectContinue(true);
  Await(request);
  EXPECT_EQ(request->Error(), "");
  EXPECT_EQ(request->Status(), 200);
  EXPECT_EQ(request->Body(), "-|100-continue|" + body);
  // Progress is a fraction: 1 stands for a complete transfer.
  EXPECT_EQ(request->UploadProgress(), 1);
  EXPECT_EQ(request->DownloadProgress(), 1);
}

// Both header fields of the answer are empty here, which also shows that Expect isn't sent unless
// it is asked for.
TEST_F(HttpPutTest, MaySendAnEmptyBody) { EXPECT_EQ(Await(CreateRequest(""))->Body(), "||"); }

TEST_F(HttpPutTest, RefusesHeadersWithLineBreaks) {
  // The exception comes from SetHeader, before anything is sent. The line break would end the
  // value and begin a second header, "Host".
  EXPECT_THROW(CreateRequest("")->SetHeader("X-Session", "a\r\nHost: b"), std::invalid_argument);
}

// Sets the proxy before the server's threads start, since they may read the environment.
struct Proxy {
  // Nothing listens at this address, so a request that went through the proxy would fail instead
  // of returning the file.
  Proxy() { setenv("http_proxy", noServer, /*overwrite=*/true); }
  ~Proxy() { unsetenv("http_proxy"); }
};
// Base classes are constructed in this order and destroyed in reverse, so the variable is set
// before the server exists and removed after it is gone. Swapping the two would break this.
struct HttpProxyTest : Proxy, HttpTest {};

TEST_F(HttpProxyTest, IsBypassedForServersOnThisMachine) {
  Serve("/file", "here");
  server.Start();
  EXPECT_EQ(Get("/file")->Body(), "here");
}

// ---- responses

TEST_F(HttpTest, FollowsRedirects) {
  server.Get("/moved", [](const Request&, Response& response) { response.set_redirect("/file"); });
  Serve("/file", "here");
  server.Start();
  // The caller sees only the final response, not the redirect that led to it.
  EXPECT_EQ(Get("/moved")->Body(), "here");
}

TEST_F(HttpTest, AMissingFileIsACompleteResponse) {
  server.Start();
  const auto missing = Get("/nowhere");
  EXPECT_EQ(missing->Status(), 404);
  // Error() is about the transfer. The server did answer, so the failure is visible in the status
  // alone.
  EXPECT_EQ(missing->Error(), "");
}

TEST_F(HttpTest, ASlowResponseIsNoError) {
  server.Get("/slow", [](const Request&, Response& response) {
    std::this_thread::sleep_for(std::chrono::milliseconds(2500));  // longer than any usual response takes
    response.set_content("here", "text/plain");
  });
  server.Start();
  const auto slow = Get("/slow");
  EXPECT_EQ(slow->Error(), "");
  EXPECT_EQ(slow->Body(), "here");
}

// ---- errors

TEST_F(HttpTest, CanBeAborted) {
  // The pause keeps the request open while the test runs three frames and aborts it.
  server.Get("/slow", [](const Request&, Response&) { std::this_thread::sleep_for(std::chrono::milliseconds(300)); });
  server.Start();
  const auto request = HttpRequest::Get(server.Address() + "/slow");
  request->Send();
  world::Frames(3);
  request->Abort();
  // Checked without another frame: Abort itself completes the request.
  EXPECT_TRUE(request->IsDone());
  EXPECT_EQ(request->Error(), "Request aborted");
  EXPECT_EQ(request->Status(), 0);
}

TEST_F(HttpTest, EndlessResponsesAreRefused) {
  // The provider adds 1 MiB whenever it is called and never reports an end, so the client has to
  // stop the transfer.
  server.Get("/endless", [](const Request&, Response& response) {
    response.set_chunked_content_provider("text/plain",
        [part = std::string(1 << 20, 'x')](size_t, httplib::DataSink& sink) { return sink.write(part.data(), part.size()); });
  });
  server.Start();
  EXPECT_THAT(Get("/endless")->Error(), testing::HasSubstr("too large"));
}

TEST_F(HttpTest, ErrorsNameTheirCause) {
  // The top-level domain "invalid" is reserved and never resolves, so the result doesn't depend on
  // the network.
  EXPECT_THAT(ErrorOf("http://nobody.invalid/"), testing::HasSubstr("resolve host"));
  EXPECT_NE(ErrorOf(noServer), "");
  EXPECT_NE(ErrorOf("file:///etc/passwd"), "") << "only HTTP is allowed";
}
