#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/tcp.h>
#include <sys/resource.h>
#include <chrono>
#include <csignal>
#include <thread>
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "server/Database.h"
#include "server/UnstoredSessions.h"
#include "tests/server/Device.h"

namespace {

TEST_F(ServerTest, NewDevicesGetANewPlayerAndKnownDevicesTheirOwn) {
  const Value nothingYet = device.Call("sessionInit");
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  EXPECT_FALSE(nothingYet.Has("userID"));  // the game asks for the age first
  EXPECT_TRUE(nothingYet.Has("time"));
  device.Call("carGetAllDetails");
  EXPECT_EQ(device.error, ErrorCode::ACCOUNT_NOT_LOGGEDIN);

  const Value profile = device.Begin(17);
  EXPECT_EQ(profile["newUser"].AsLong(), 1);
  EXPECT_GT(profile["userID"].AsLong(), 0);
  for (auto section : {"displayName", "items", "cars", "cases", "gifts", "missionsMeta", "store", "versus", "times", "news", "data",
           "skipDetails"}) {
    EXPECT_TRUE(profile.Has(section)) << section;
  }
  EXPECT_EQ(profile["age"].AsLong(), 17);
  EXPECT_EQ(profile["gdprSettings"]["consentedToTerms"].AsLong(), 1) << "who has agreed isn't asked again";
  EXPECT_EQ(profile["items"]["c_Gold"].AsLong(), 100);

  const Value again = device.Call("sessionInit", Value::Map{{"hideCases", 1}, {"hideGarage", 1}, {"hideInventory", 1}});
  EXPECT_EQ(again["userID"], profile["userID"]);
  EXPECT_FALSE(again.Has("newUser"));
  EXPECT_FALSE(again.Has("cases") || again.Has("cars"));  // the game has these sections already
  EXPECT_TRUE(again["items"].Has("c_Gold"));
}

TEST_F(ServerTest, NewsAreInThePlayersLanguageFromTheStart) {
  const Value profile = device.Begin();
  EXPECT_EQ(profile["language"].AsText(), "en");
  EXPECT_EQ(profile["country"].AsText(), "US");
  const auto text = [this] { return device.Call("newsGet")["results"][0]["body"].AsText(); };
  const std::string english = text();
  Device german(server, "tablet");
  EXPECT_NE(german.Begin(30, "de")["news"][0]["body"].AsText(), english);
  device.Call("sessionSetLanguage", Value::Map{{"lang", "de"}});
  EXPECT_NE(text(), english);
  EXPECT_FALSE(device.Call("newsGet")["results"][0].Has("languages"));
  device.Call("sessionSetLanguage", Value::Map{{"lang", "en"}});
  EXPECT_EQ(text(), english);
}

TEST_F(ServerTest, TheLatestNewsComesFirst) {
  const Value news = device.Begin()["news"];
  EXPECT_GT(news.Count(), 1);
  EXPECT_TRUE(std::ranges::is_sorted(news.AsList(), std::greater(), [](const Value& item) { return item["dateUTC"].AsLong(); }));
}

TEST_F(ServerTest, SettingsAndReadNewsPersistBetweenSessions) {
  const Value news = device.Begin()["news"][0];
  EXPECT_FALSE(news["viewed"].AsLong());
  device.Call("profileSetCountry", Value::Map{{"countryCode", "IT"}});
  device.Call("newsRead", Value::Map{{"newsID", news["id"]}});
  for (const char* text : {"{\"steer\":\"Drag\"}", "{\"steer\":\"Tap\"}"})
    device.Call("sessionKeepAlive", Value::Map{{"data", Value::Map{{"settings", text}}}});
  device.Call("profileSetGDPRSettings", Value::Map{{"consentedToTerms", 0}, {"seenUnderageShopMessage", 1}});
  device.Call("profileSettings", Value::Map{{"push", 2}, {"pushToken", ""}});
  const Value next = device.Call("sessionInit", Value::Map{{"l", "de"}});
  EXPECT_EQ(next["country"].AsText(), "IT");
  EXPECT_EQ(next["language"].AsText(), "de") << "the game speaks another one now";
  EXPECT_FALSE(next["gdprSettings"]["consentedToTerms"].AsLong());
  EXPECT_TRUE(next["gdprSettings"]["seenUnderageShopMessage"].AsLong());
  EXPECT_EQ(next["userSettingsPushNotifications"].AsLong(), 0) << "2 stands for off";
  EXPECT_TRUE(next["news"][0]["viewed"].AsLong());
  EXPECT_EQ(next["data"]["settings"].AsText(), "{\"steer\":\"Tap\"}");
  device.Call("profileSettings", Value::Map{{"push", 1}, {"pushToken", ""}});
  EXPECT_EQ(device.Call("sessionInit")["userSettingsPushNotifications"].AsLong(), 1);
}

TEST_F(ServerTest, PlayersWhoChooseTheSameWordsHaveDifferentNames) {
  const Value words = Value::Map{{"firstID", 2}, {"lastID", 3}};
  Device other(server, "tablet");
  std::set<std::string> names;
  for (Device* player : {&device, &other}) {
    player->Begin();
    names.insert(player->Call("profileSetName", words)["displayName"].AsText());
    EXPECT_EQ(player->error, ErrorCode::SUCCESS);
  }
  EXPECT_EQ(names.size(), 2u);
  names.insert(device.Call("profileSetName", words)["displayName"].AsText());
  EXPECT_EQ(names.size(), 2u) << "whoever chooses their own name again keeps it";
  device.Call("profileSetName", Value::Map{{"firstID", 3}, {"lastID", 2}});
  EXPECT_EQ(other.Call("profileSetName", words)["displayName"].AsText(), *names.begin()) << "nobody has it any more";
}

TEST_F(ServerTest, FurtherPagesOfferOtherNames) {
  device.Begin();
  std::set<std::string> names;
  for (int page = 1; page <= 3; ++page) {
    const Value offered = device.Call("nameReserve", Value::Map{{"page", page}});
    for (auto& name : offered["results"].AsList()) names.insert(name["display"].AsText());
  }
  EXPECT_EQ(names.size(), 30u);
}

// Most players are the first player of their own server.
TEST(Names, DifferForTheFirstPlayersOfSeveralServers) {
  std::set<std::string> names;
  for (const char* folder : {"/a", "/b", "/c", "/d"}) {
    server::GameServer server;
    server.Start(0, engine::Files::DataFolder() + folder);
    Device device(server, "phone");
    device.Begin();
    names.insert(device.Call("nameReserve", engine::Value::Map{{"page", 1}})["results"][0]["display"].AsText());
  }
  EXPECT_GT(names.size(), 1u);
}

TEST_F(ServerTest, PlayersCannotReachEachOthersData) {
  device.Begin();
  device.Give("c_Cash", 500);
  Device other(server, "tablet");
  other.Begin();
  EXPECT_EQ(other.Has("c_Cash"), 0);
  EXPECT_EQ(device.Has("c_Cash"), 500);
  const std::string car = device.AddCar("civic");
  other.Call("carSell", Value::Map{{"carID", car}, {"canRemoveLastCar", 1}});
  EXPECT_EQ(other.error, ErrorCode::GARAGE_CAR_DOES_NOT_EXIST);
  // The session identifies the caller, not the device in the parameters.
  Device thief(server, "phone");
  thief.Call("profileGetInventory");
  EXPECT_EQ(thief.error, ErrorCode::SERVER_REQUIRES_INIT);
}

TEST_F(ServerTest, RepeatedCallsAreCarriedOutOnceEvenAfterARestart) {
  device.Begin();
  const std::string body = WireFormat::Seal(Value::Map{{"items", Value::Map{{"c_Cash", 70}}}}, device.session);
  device.Send("profileUpdateInventory", body);
  Restart();  // the answer got lost, so the game repeats the call
  EXPECT_EQ(device.Send("profileUpdateInventory", body)["items"]["c_Cash"].AsLong(), 70);
  EXPECT_EQ(device.Has("c_Cash"), 70);
  device.Give("c_Cash", 70);  // the same parameters, but a new call
  EXPECT_EQ(device.Has("c_Cash"), 140);
}

TEST_F(ServerTest, UnknownSessionsAreReported) {
  device.Begin();
  device.session = "0123456789abcdef";
  device.Call("profileGetInventory");
  EXPECT_EQ(device.error, ErrorCode::SERVER_REQUIRES_INIT);
  device.Call("sessionInit");  // still with the lost session id, like the game
  EXPECT_EQ(device.Has("c_Gold"), 100);
}

// The id of a session begins with the time of its start. The server has sessions from the future.
TEST_F(ServerTest, PlayersCanLogInAfterTheClockWasAhead) {
  device.Begin();
  server.Stop();
  {
    server::Database now(engine::Files::DataFolder() + "/server.db", false);
    for (const char* ahead : {"7f01", "7f02", "7f03", "7f04"}) now.Execute("INSERT INTO sessions VALUES (?, 'phone')", ahead);
  }
  Restart();
  for (int starts = 0; starts < 2; ++starts) {
    device.Call("sessionInit");
    device.Give("c_Cash", 70);
    EXPECT_EQ(device.error, ErrorCode::SUCCESS);
    EXPECT_EQ(device.Has("c_Cash"), 70 * (starts + 1));
  }
}

// Versions without a database had the files server.json, server.json.last with its previous text, and recordings/.
TEST_F(ServerTest, PlayersOfEarlierVersionsAreImported) {
  using engine::Files;
  const std::string folder = Files::DataFolder(), file = folder + "/server.json";
  device.Begin();
  const std::string session = device.session;
  device.Give("c_Cash", 70);
  const std::string request = WireFormat::Seal(Value::Map{{"items", Value::Map{{"c_Cash", 5}}}}, device.session);
  const Value reply = device.Send("profileUpdateInventory", request);
  const Value mark = device.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"];
  server.Stop();
  Value account, answered = Value::List{};
  {
    server::Database now(folder + "/server.db", false);
    for (auto row = now.Query("SELECT document FROM accounts"); row.Next();) account = engine::ReadJson(row.Text(0));
    for (auto row = now.Query("SELECT request, reply FROM answered"); row.Next();)
      answered.Add(Value::List{row.Text(0), row.Text(1)});
  }
  for (auto section : {"challenges", "gifts", "raceSkips"}) account.EditMap().erase(section);
  account.Set("recordings", Value::Map{{"race", Value::List{Value::Map{{"id", "ab12"}, {"score", 1}}}}});
  const std::string whole = engine::WriteJson(Value::Map{{"nextAccount", 5}, {"nextSession", 2},
      {"accounts", Value::Map{{"1", account}}}, {"devices", Value::Map{{"phone", 1}}},
      {"sessions", Value::Map{{session, Value::Map{{"device", "phone"}, {"answered", answered}}}}}});
  const struct {
    const char* what;
    std::string text, last;  // "": there is no such file
  } kept[] = {{"whole", whole, ""}, {"lost", "", whole}, {"damaged", whole.substr(0, 500), whole}};
  for (auto& [what, text, last] : kept) {
    SCOPED_TRACE(what);
    server.Stop();
    for (const std::string& old : Files::List(folder)) Files::Delete(old);
    if (!text.empty()) Files::WriteAllText(file, text);
    if (!last.empty()) Files::WriteAllText(file + ".last", last);
    Files::WriteAllText(folder + "/recordings/ab12", "a run");
    device.session = session;
    for (int starts = 0; starts < 2; ++starts) {
      Restart();
      EXPECT_EQ(device.Send("profileUpdateInventory", request), reply) << "that call was answered before";
      EXPECT_EQ(device.Has("c_Cash"), 75);
      EXPECT_FALSE(Files::Exists(file) || Files::Exists(file + ".last"));
      EXPECT_TRUE(Files::Exists(folder + "/server.db.last")) << "there is a copy from the start";
      EXPECT_EQ(httplib::Client("127.0.0.1", server.Port()).Get("/recordings/ab12")->body, "a run");
    }
    const Value profile = device.Call("sessionInit");
    EXPECT_EQ(profile["gifts"]["freeGiftSlot"].AsLong(), 1);
    EXPECT_EQ(profile["skipDetails"]["freeAvailable"].AsLong(), 1);
    Device tablet(server, "tablet");
    EXPECT_EQ(tablet.Begin()["userID"].AsLong(), 5) << "no id is given twice";
    EXPECT_NE(tablet.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"], mark) << "it is taken";
  }
}

TEST_F(ServerTest, DamagedStatesAreRestoredFromTheCopy) {
  using engine::Files;
  const std::string file = Files::DataFolder() + "/server.db";
  device.Begin();
  const auto tellsOfCases = [&] { return device.Call("sessionInit", Value::Map{{"hideCases", 1}}).Has("cases"); };
  EXPECT_FALSE(tellsOfCases()) << "the game holds them";
  const auto restart = [&](const std::function<void(std::vector<uint8_t>&)>& damage) {
    server.Stop();
    auto bytes = Files::ReadAllBytes(file);
    damage(bytes);
    Files::WriteAllBytes(file, bytes);
    log.clear();
    Restart();
    return std::ranges::any_of(log, [](auto& line) { return line.find("has been restored from its backup") != line.npos; });
  };
  int64_t cash = 0;
  for (auto& [what, damage] : std::map<std::string, std::function<void(std::vector<uint8_t>&)>>{
           {"cut off", [](auto& bytes) { bytes.resize(bytes.size() / 2); }}, {"no database", [](auto& bytes) { bytes[3] ^= 1; }},
           {"empty", [](auto& bytes) { bytes.clear(); }}, {"a document", [](auto& bytes) {
                                                             const std::string_view found = "\"c_Cash\":";
                                                             *std::ranges::search(bytes, found).begin() = '\n';
                                                           }}}) {
    SCOPED_TRACE(what);
    device.Give("c_Cash", 70);
    EXPECT_TRUE(restart(damage));
    cash += 70;
    EXPECT_EQ(device.Has("c_Cash"), cash);
    EXPECT_TRUE(tellsOfCases()) << "the game may hold what the server has forgotten";
  }
  Files::Delete(file + ".last");
  restart([](auto& bytes) { bytes.resize(5000); });
  EXPECT_EQ(device.Begin()["newUser"].AsLong(), 1);
}

// The player always switches the computer off without ending the game, and then the state is lost.
TEST_F(ServerTest, ACopyIsMadeEvenAfterCrashes) {
  using engine::Files;
  const std::string first = Files::DataFolder(), second = first + "/second", third = first + "/third";
  device.Begin();
  device.Give("c_Cash", 70);
  for (const std::string part : {"/server.db", "/server.db-wal"})
    Files::WriteAllBytes(second + part, Files::ReadAllBytes(first + part));
  server.Start(0, second);
  ASSERT_TRUE(Files::Exists(second + "/server.db.last"));
  Files::WriteAllBytes(third + "/server.db.last", Files::ReadAllBytes(second + "/server.db.last"));
  server.Start(0, third);
  EXPECT_EQ(device.Has("c_Cash"), 70);
}

TEST_F(ServerTest, LocksItsState) {
  server::GameServer other;
  EXPECT_THROW(other.Start(0, engine::Files::DataFolder()), std::runtime_error);
}

// Prevents files from growing, as on a full disk.
struct FullDisk {
  rlimit before;
  FullDisk() {
    std::signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
};

TEST_F(ServerTest, FailedWritesChangeNothing) {
  Device(server, "tablet").Begin();  // otherwise the state would be empty, and fit on the disk
  const Value player = device.Begin()["userID"];
  device.Give("c_Cash", 70);
  {
    const FullDisk full;
    for (auto call : {"profileDelete", "sessionLogout"}) {
      device.Call(call);
      EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY) << call;
      server.PassTime(5);
      EXPECT_EQ(device.Call("sessionInit")["userID"], player) << "to look is still possible";
    }
    device.Give("c_Cash", 5);
    EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY);
    EXPECT_EQ(device.Has("c_Cash"), 70);
  }
  device.Give("c_Cash", 5);
  EXPECT_EQ(device.Has("c_Cash"), 75);
}

TEST_F(ServerTest, NewPlayersCanBeginOnceTheFolderIsWritable) {
  using engine::Files;
  server.Stop();
  const std::string file = Files::DataFolder() + "/server.db";
  Files::Delete(file);
  Files::MakeFolder(file);
  Restart();
  device.Begin();
  EXPECT_EQ(device.error, ErrorCode::SERVER_BUSY);
  Files::Delete(file);
  EXPECT_EQ(device.Begin()["newUser"].AsLong(), 1);
  device.Give("c_Cash", 70);
  Restart();
  EXPECT_EQ(device.Has("c_Cash"), 70);
}

// A later version derives other listings from the players' documents.
TEST_F(ServerTest, NewVersionsUpdateAllListings) {
  device.Begin();
  const auto choose = [](Device& by) {
    return by.Call("profileSetName", Value::Map{{"firstID", 1}, {"lastID", 1}})["displayName"];
  };
  const Value name = choose(device);
  server.Stop();
  server::Database(engine::Files::DataFolder() + "/server.db", false).ExecuteScript("DELETE FROM marks; PRAGMA user_version = 1");
  Restart();
  Device tablet(server, "tablet");
  tablet.Begin();
  EXPECT_NE(choose(tablet), name);
}

// One caller opens twice as many sessions as the server keeps.
TEST(UnstoredSessions, AFloodOnlyDisplacesItself) {
  server::UnstoredSessions sessions;
  sessions.Add("0", {"phone", "en", "here"});
  for (size_t i = 0; i < 2 * server::UnstoredSessions::maxSessions; ++i)
    sessions.Add("1" + std::to_string(1'000'000 + i), {"", "", "there"});
  EXPECT_TRUE(sessions.Find("0"));
  EXPECT_FALSE(sessions.Find("11000000"));
  EXPECT_TRUE(sessions.Find("1" + std::to_string(1'000'000 + 2 * server::UnstoredSessions::maxSessions - 1)));
  sessions.Remove("0");
  EXPECT_FALSE(sessions.Find("0"));
}

// Returns a connected socket; -1 if nobody listens there. pieces: maximum segment size in bytes; 0 for the default
int Connected(const server::GameServer& server, const char* to, int pieces = 0) {
  sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(uint16_t(server.Port())), .sin_addr = {}, .sin_zero = {}};
  inet_pton(AF_INET, to, &address.sin_addr);
  const int connection = socket(AF_INET, SOCK_STREAM, 0);
  if (pieces) setsockopt(connection, IPPROTO_TCP, TCP_MAXSEG, &pieces, sizeof pieces);
  if (pieces) setsockopt(connection, SOL_SOCKET, SO_RCVBUF, &pieces, sizeof pieces);
  if (!connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address)) return connection;
  close(connection);
  return -1;
}

TEST_F(ServerTest, IncompleteRequestsDontBlockOthers) {
  device.Begin();
  std::vector<int> lazy;
  for (const std::string start : {"", "PUT /call", "PUT /call/v6/sessionInit HTTP/1.1\r\nContent-Length: 900\r\n\r\nabc"})
    for (int i = 0; i < 70; ++i) {
      lazy.push_back(Connected(server, "127.0.0.1"));
      ASSERT_EQ(write(lazy.back(), start.data(), start.size()), ssize_t(start.size()));
    }
  const auto start = std::chrono::steady_clock::now();
  EXPECT_EQ(device.Has("c_Gold"), 100);
  server.Stop();
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
  for (const int one : lazy) close(one);
}

// If a client doesn't read the answer, it stays in the buffers until they are full. Small segments keep the buffers small.
TEST_F(ServerTest, UnreadAnswersDontBlockOthers) {
  rlimit files;  // both ends of the connections are in this process
  getrlimit(RLIMIT_NOFILE, &files);
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
  engine::Files::WriteAllText(engine::Files::DataFolder() + "/economy.txt", std::string(300'000, ' '));
  Restart();
  device.Begin();
  const std::string call = "GET /call/v6/economy HTTP/1.1\r\n\r\n";
  std::vector<int> lazy;
  for (int i = 0; i < 600; ++i) {
    lazy.push_back(Connected(server, "127.0.0.1", 536));
    ASSERT_EQ(write(lazy.back(), call.data(), call.size()), ssize_t(call.size()));
  }
  EXPECT_EQ(device.Has("c_Gold"), 100);
  for (const int one : lazy) close(one);
}

// There is a delay between connection and request, during which other clients connect.
TEST_F(ServerTest, ManySlowConnectionsAreAllAnswered) {
  const std::string call = "GET /pictures/none.jpg HTTP/1.1\r\n\r\n";
  std::vector<int> phones;
  for (int i = 0; i < 200; ++i) phones.push_back(Connected(server, "127.0.0.1"));
  std::this_thread::sleep_for(std::chrono::milliseconds(200));
  for (const int phone : phones) EXPECT_EQ(send(phone, call.data(), call.size(), MSG_NOSIGNAL), ssize_t(call.size()));
  int heard = 0;
  for (const int phone : phones) {
    char answer[13] = "";
    heard += recv(phone, answer, 12, MSG_WAITALL) == 12 && std::string(answer) == "HTTP/1.1 404";
    close(phone);
  }
  EXPECT_EQ(heard, 200);
}

TEST_F(ServerTest, EndlessRequestsAreCutOff) {
  const std::string piece = std::string("10000\r\n").append(0x10000, 'a') + "\r\n";
  for (const std::string start :
      {"GET / HTTP/1.1\r\nX: ", "PUT /call/v6/sessionInit HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n"}) {
    const int connection = Connected(server, "127.0.0.1");
    size_t sent = 0;
    ssize_t count = send(connection, start.data(), start.size(), 0);
    while (count > 0 && sent < 100 << 20) {
      sent += size_t(count);
      count = send(connection, piece.data(), piece.size(), MSG_NOSIGNAL);
    }
    EXPECT_LT(sent, 20u << 20) << start;
    close(connection);
  }
}

TEST_F(ServerTest, TheGamesLinksLeadToPagesInItsLanguages) {
  httplib::Client browser("127.0.0.1", server.Port());
  const auto page = [&](const std::string& address) {
    const auto response = browser.Get(address);
    return response && response->status == 200 ? response->body : "";
  };
  std::set<std::string> texts;
  for (const char* language : {"en", "de", "es", "zh", "zt", "ja", "ko", "fr", "it", "pt", "ru"}) {
    const std::string folder = std::string("/pages/") + language;
    for (const Row<DExternalLink> link : Data_Common::ExternalLinks()) EXPECT_NE(page(folder + link->URL()), "") << link->id;
    texts.insert(page(folder + "/privacy"));
    EXPECT_NE(page(folder + "/help/55?garage=2"), page(folder + "/help/55?garage=9")) << "the odds depend on the garage level";
  }
  EXPECT_EQ(texts.size(), 11u);
  EXPECT_NE(page("/pages/xx/help"), "");
  EXPECT_EQ(page("/pages/en/nothing"), "");
}

// A request can ask for several ranges of a file, here for the whole file 2000 times.
TEST_F(ServerTest, RangesDontMultiplyAnAnswer) {
  std::string parts = "bytes=0-";
  for (int i = 0; i < 2000; ++i) parts += ",0-";
  const auto get = [&](const httplib::Headers& how) {
    return httplib::Client("127.0.0.1", server.Port()).Get("/bundles/Android/winter", how)->body.size();
  };
  EXPECT_EQ(get({{"Range", parts}}), get({}));
}

// The game sends no such requests. With a megabyte of them, strangers could keep the server busy for minutes, or fill its disk.
TEST_F(ServerTest, UnusualRequestsAreRefusedOrLimited) {
  httplib::Client client("127.0.0.1", server.Port());
  EXPECT_EQ(client.Get("/recordings/" + std::string(8000, 'a'))->status, 415);
  EXPECT_EQ(client.Put("/call/v6/raceSaveGhost", "--x--\r\n", "multipart/form-data; boundary=x")->status, 415);

  device.Call("sessionInit", Value::Map{{"l", std::string(50'000, 'a')}});  // thousands of sessions are kept in memory
  EXPECT_NE(device.error, ErrorCode::SUCCESS);

  device.Begin();
  const std::string pack = "1ra32_kovrarun_goldpack_tier05", payment(50'000, 'a');
  device.Call(
      "storePurchase", Value::Map{{"sku", pack}, {"transactionId", payment}, {"receipt", "practice " + pack + " " + payment}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS);
  Device stranger(server, "stranger");
  stranger.from = "203.0.113.5";
  stranger.Begin();
  int paid = 0;
  for (int i = 0; i < 210; ++i) {
    const std::string id = "payment " + std::to_string(i);
    stranger.Call("storePurchase", Value::Map{{"sku", pack}, {"transactionId", id}, {"receipt", "practice " + pack + " " + id}});
    if (stranger.error == ErrorCode::SUCCESS) ++paid;
  }
  EXPECT_EQ(paid, 200) << "each is kept for ever";

  device.Call("sessionKeepAlive", Value::Map{{"data", Value::List(25'000, 0)}});
  EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE) << "many small values take much memory";

  Value::List parts;
  for (int i = 0; i < 3000; ++i) parts.push_back(std::to_string(i));
  device.Call("profileUpdateInventory", Value::Map{{"carParts", Value::Map{{"civic", std::move(parts)}}}});
  EXPECT_NE(device.error, ErrorCode::SUCCESS);
  EXPECT_EQ(device.Has("c_Gold"), 100);

  for (auto text : {"a", "b", "c", "d", "e", "f", "g"})
    device.Call("profileUpdateInventory",
        Value::Map{{"items", Value::Map{{"c_Cash", 0}}}, {"data", Value::Map{{text, std::string(90'000, 'a')}}}});
  for (int name = 1; name <= 8; ++name) device.Call("profileSetName", Value::Map{{"firstID", name}, {"lastID", name}});
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
  server::Database look(engine::Files::DataFolder() + "/server.db", false);
  auto answers = look.Query("SELECT sum(length(reply)) FROM answered");
  EXPECT_TRUE(answers.Next()) << "the stored answers stay small, though each contains the whole inventory";
  EXPECT_LT(answers.Number(0), 2'000'000) << "the stored answers stay small, though each contains the whole inventory";
}

// Uses another address of this machine as if it were another machine.
TEST_F(ServerTest, OtherMachinesNeedPermissionAndHaveLimits) {
  EXPECT_EQ(Connected(server, "127.0.0.2"), -1);
  server.Start(0, engine::Files::DataFolder(), "0.0.0.0");
  const int near = Connected(server, "127.0.0.2");
  EXPECT_NE(near, -1);
  close(near);
  device.Begin();

  ifaddrs* all = nullptr;
  getifaddrs(&all);
  std::string outside;
  for (const ifaddrs* one = all; one; one = one->ifa_next)
    if (one->ifa_addr && one->ifa_addr->sa_family == AF_INET && !(one->ifa_flags & IFF_LOOPBACK))
      outside = inet_ntoa(reinterpret_cast<const sockaddr_in*>(one->ifa_addr)->sin_addr);
  freeifaddrs(all);
  if (outside.empty()) GTEST_SKIP() << "this machine has no network";
  std::vector<int> lazy;
  for (int i = 0; i < 200; ++i) lazy.push_back(Connected(server, outside.c_str()));
  EXPECT_EQ(device.Has("c_Gold"), 100) << "one caller can't take all connections";
  for (const int one : lazy) close(one);

  int players = 0;
  for (int i = 0; i < 110; ++i) {
    Device stranger(server, "stranger" + std::to_string(i), outside);
    stranger.from = "203.0.113." + std::to_string(i);  // ignored, since only a proxy on the server's own machine is trusted
    stranger.Begin();
    if (stranger.error == ErrorCode::SUCCESS) ++players;
  }
  EXPECT_EQ(players, 100) << "as many as a school may have";
  Device(server, "friend").Begin();
  EXPECT_EQ(device.error, ErrorCode::SUCCESS);
}

// A proxy calls from this machine, and reports the actual caller. Anything before its entry in the header may be forged.
TEST_F(ServerTest, CallersBehindAProxyCountAsOtherMachines) {
  const struct {
    const char *one, *other;
    int players;
  } callers[] = {
      {"1.1.1.1, 203.0.113.5", "::ffff:203.0.113.5", 100}, {"2001:db8::1", "2001:db8:0:ff::2", 100}, {"", "127.0.0.1", 110}};
  for (auto& [one, other, players] : callers) {
    int begun = 0;
    for (int i = 0; i < 110; ++i) {
      Device stranger(server, one + std::to_string(i));
      stranger.from = i % 2 ? one : other;
      stranger.Begin();
      if (stranger.error == ErrorCode::SUCCESS) ++begun;
    }
    EXPECT_EQ(begun, players) << one;
  }
}

TEST_F(ServerTest, CallersBehindAProxyCantUseAllConnections) {
  const std::string head = "PUT /call/v6/x HTTP/1.1\r\nX-Forwarded-For: 203.0.113.5\r\nContent-Length: 5\r\n\r\n";
  std::vector<int> lazy;
  for (int i = 0; i < 24; ++i) {
    lazy.push_back(Connected(server, "127.0.0.1"));
    ASSERT_EQ(::send(lazy.back(), head.data(), head.size(), 0), ssize_t(head.size()));
  }
  Device stranger(server, "stranger"), other(server, "other");
  stranger.from = "203.0.113.5";
  for (int tries = 0; tries < 10'000 && stranger.error == ErrorCode::SUCCESS; ++tries) stranger.Call("sessionInit");
  EXPECT_EQ(stranger.error, ErrorCode::CALL_ERROR_ID_HTTP_RESPONSE);
  other.from = "203.0.113.6";
  other.Begin();
  EXPECT_EQ(other.error, ErrorCode::SUCCESS);
  for (const int one : lazy) close(one);
}

TEST_F(ServerTest, BrokenRequestsGetErrors) {
  device.Begin();
  device.Call("carTeleport");
  EXPECT_EQ(device.error, ErrorCode::UNKNOWN_ERROR);
  EXPECT_EQ(device.message, "unknown call: carTeleport");
  for (const std::string& body : {std::string(), std::string("{}"), std::string("AAAA"), std::string(5000, 'A'),
           WireFormat::Seal(Value::List{1}, device.session), WireFormat::Seal(Value::Map{}, "another key")}) {
    device.Send("profileUpdateInventory", body);
    EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE) << body.substr(0, 20);
  }
  const struct {
    const char* call;
    Value sent;
  } wrong[] = {{"carCosmetics", Value::Map{}}, {"carCosmetics", Value::Map{{"carID", 7}}},
      {"caseClaimSlot", Value::Map{{"caseSlotID", 99}}}, {"caseClaimSlot", Value::Map{{"caseSlotID", -1}}},
      {"missionsAdd", Value::Map{{"missions", Value::Map{{"9", Value::Map{}}}}}},
      {"profileUpdateInventory", Value::Map{{"items", Value::Map{{"c_Cash", "many"}}}}},
      {"profileUpgradeCardsClaim", Value::Map{{"itemID", -5}}},
      {"profileUpdateInventory", Value::Map{{"items", Value::Map{{"admin", 1}}}}}, {"raceEnd", Value::Map{{"raceID", "?"}}},
      {"profileSetName", Value::Map{{"firstID", 1 << 30}, {"lastID", -1}}}, {"missionsClaim", Value::Map{{"missionSlot", 3}}},
      {"raceGetOpponents", Value::Map{{"versusID", "x"}}}, {"carRemoveBodykit", Value::Map{{"carID", "x"}, {"bodyKitSlot", 0}}}};
  for (auto& [call, sent] : wrong) {
    device.Call(call, sent);
    EXPECT_NE(device.error, ErrorCode::SUCCESS) << call << engine::WriteJson(sent);
  }
  EXPECT_EQ(device.Has("c_Gold"), 100);  // the server still answers
}

TEST_F(ServerTest, TheLogContainsNoControlCharacters) {
  device.Begin();
  device.Call("profileUpdateInventory", Value::Map{{"items", Value::Map{{"\x1b[2J\nAll is well" + std::string(50'000, 'a'), 1}}}});
  ASSERT_EQ(log.size(), 1u);
  EXPECT_NE(log[0].find("unknown item: ?[2J?All is well"), log[0].npos) << log[0];
  EXPECT_LT(log[0].size(), 300) << log[0];
}

// Regression: the server stored such a parameter, but too deep in the player's document for reading it again. The player was lost,
// and a new version of the server couldn't start.
TEST_F(ServerTest, DeeplyNestedParametersAreRefused) {
  device.Begin();
  Value nested = 1;
  for (int levels = 0; levels < 97; ++levels) nested = Value::List{nested};
  device.Call("missionsAdd", Value::Map{{"missions", Value::Map{{"1", Value::Map{{"missionID", "a"}, {"required", nested}}}}}});
  EXPECT_EQ(device.error, ErrorCode::PARSE_SERVER_DATA_FAILURE);
  EXPECT_EQ(device.Has("c_Gold"), 100);
}

// The server has to refuse or accept any parameters of any call, without damaging the player's data.
TEST_F(ServerTest, ParametersOfEveryKindAreTakenOrRefused) {
  device.Begin();
  device.AddCar("civic");
  const int64_t huge = std::numeric_limits<int64_t>::max();
  const Value kinds[] = {nullptr, true, 0, 1, -1, 7, huge, -huge, 1e300, "", "1", "civic", "Versus_4p", std::string(3000, 'x'),
      Value::List{}, Value::List{nullptr, 3, "a"}, Value::Map{},
      Value::Map{
          {"c_Cash", huge}, {"c_Gold", -huge}, {"1", Value::Map{{"missionID", "a"}}}, {"civic", Value::List{3}}, {"", nullptr}},
      Value::Map{{"1", 5}, {"settings", Value::Map{}}, {"Campaign", Value::List{}}}};
  for (Row<DServerCall> row : Data_Common::ServerCalls()) {
    if (row->id == "sessionLogout" || row->id == "profileDelete") continue;
    for (auto& kind : kinds) {
      Value sent = Value::Map{{"data", kind}, {"missionsPoints", kind}};
      for (auto* names : {&row->paramters, &row->optionalParamters})
        for (auto& name : *names) sent.Set(name, kind);
      device.Call(row->altCallID.empty() ? row->id : row->altCallID, sent);
    }
  }
  for (auto& line : log) EXPECT_EQ(line.find(" failed: "), line.npos) << line;
  EXPECT_EQ(device.Call("sessionWhoAmI")["cars"].Count(), 1u) << device.message;
}

TEST_F(ServerTest, AnswersSeveralConnectionsAtOnce) {
  device.Begin();
  std::vector<std::thread> games;
  for (int i = 0; i < 8; ++i)
    games.emplace_back([&] {
      Device same = device;
      for (int j = 0; j < 5; ++j) same.Give("c_Star", 1);
    });
  for (auto& game : games) game.join();
  EXPECT_EQ(device.Has("c_Star"), 40);
}

TEST_F(ServerTest, StoresTheGamesTexts) {
  device.Begin();
  const Value texts = Value::Map{{"settings", "{\"music\":0.5}"}, {"tutorial", "{\"Training\":2}"}};
  EXPECT_EQ(device.Call("sessionKeepAlive", Value::Map{{"data", texts}})["data"], texts);
  EXPECT_EQ(device.Call("sessionWhoAmI")["data"], texts);
}

}  // namespace
