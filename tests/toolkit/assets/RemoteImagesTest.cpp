#include "engine/render/Texture.h"
#include "engine/storage/Files.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "toolkit/assets/RemoteImages.h"

using namespace engine;

// An event's picture can get another address while the game runs.
TEST(RemoteImages, FollowTheServersCurrentAddress) {
  HttpServer server;
  for (const int size : {4, 8})
    server.Get("/" + std::to_string(size) + ".png", [size](const httplib::Request&, httplib::Response& answer) {
      const std::vector<uint8_t> picture = Texture::Create(size, size)->EncodePng();
      answer.set_content({picture.begin(), picture.end()}, "image/png");
    });
  server.Start();
  world::CapturedLog log;
  const auto widthOf = [&](int size) {  // loads the picture of that size; 0 if it can't be shown
    int width = 0;
    log.lines.clear();
    const std::string address = server.Address() + "/" + std::to_string(size) + ".png";
    const auto item = RemoteImageDatabase::Get("event", address, "EventImages");
    item->GetTexture(Then([&](Ref<Texture> shown) { width = shown->Width(); }));
    EXPECT_TRUE(world::Await([&] { return width > 0 || log.Has("can't be read"); }));
    return width;
  };
  EXPECT_EQ(widthOf(4), 4);
  EXPECT_EQ(widthOf(8), 8);
  const std::string file = Files::DataFolder() + "/EventImages/8.png";
  EXPECT_TRUE(world::Await([&] { return Files::Exists(file); }));
  Files::WriteAllText(file, "half of a picture");
  RemoteImageDatabase::UnloadAllTextureData();
  EXPECT_EQ(widthOf(8), 0);
  EXPECT_EQ(widthOf(8), 8) << "a damaged file is downloaded again";
}

TEST(RemoteImages, AFailedRequestIsAnsweredByALaterDownload) {
  HttpServer server;
  std::atomic<bool> isThere = false;
  server.Get("/late.png", [&](const httplib::Request&, httplib::Response& answer) {
    const std::vector<uint8_t> picture = Texture::Create(4, 4)->EncodePng();
    if (isThere) answer.set_content({picture.begin(), picture.end()}, "image/png");
    else answer.status = 503;
  });
  server.Start();
  world::CapturedLog log;
  const auto item = RemoteImageDatabase::Get("league", server.Address() + "/late.png", "VersusImages");
  int shown = 0;
  const auto ask = [&] { item->GetTexture(Then([&](Ref<Texture>) { ++shown; })); };
  ask();
  ASSERT_TRUE(world::Await([&] { return log.Has("Download failed"); }));
  isThere = true;
  ask();
  EXPECT_TRUE(world::Await([&] { return shown == 2; }));
}
