#include "engine/render/Texture.h"
#include "engine/storage/Files.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "toolkit/assets/RemoteImages.h"

using namespace engine;

namespace {

struct RemoteImages : testing::Test {
  std::atomic<bool> isAvailable = true;
  HttpServer server;
  world::CapturedLog log;
  std::vector<int> widths;  // widths of the pictures that the server has sent so far

  RemoteImages() {
    for (const int width : {4, 8})
      server.Get(PathOf(width), [this, width](const httplib::Request&, httplib::Response& answer) {
        const std::vector<uint8_t> picture = Texture::Create(width, width)->EncodePng();
        if (isAvailable) answer.set_content({picture.begin(), picture.end()}, "image/png");
        else answer.status = 503;
      });
    server.Start();
  }
  static std::string PathOf(int width) { return "/" + std::to_string(width) + ".png"; }

  // Requests the picture of the event. The server says that the picture now has this width.
  void Request(int width) {
    const auto item = RemoteImageDatabase::Get("event", server.Address() + PathOf(width), "EventImages");
    item->GetTexture(Then([this](Ref<Texture> texture) { widths.push_back(texture->Width()); }));
  }
  void ExpectWidths(const std::vector<int>& expected) {
    EXPECT_TRUE(world::Await([&] { return widths.size() >= expected.size(); }));
    EXPECT_EQ(widths, expected);
  }
};

}  // namespace

TEST(RemoteImageNames, AreThoseOfTheFilesInTheirAddresses) {
  const auto fileName = &RemoteImageItem::GetFileNameFromUrl;
  EXPECT_EQ(fileName("https://there/pictures/race_01.jpg?size=2"), "race_01.jpg");
  for (const char* invalidAddress :
      {"", "https://there/", "https://there/..", "https://there/.hidden", "https://there/a%2Fb", "https://there/..\\x"})
    EXPECT_EQ(fileName(invalidAddress), "") << invalidAddress;
}

TEST_F(RemoteImages, FollowTheServersCurrentAddress) {
  Request(4);
  ExpectWidths({4});
  Request(8);
  ExpectWidths({4, 8});
}

TEST_F(RemoteImages, ADamagedFileIsDownloadedAgain) {
  Request(8);
  ExpectWidths({8});
  const std::string file = Files::DataFolder() + "/EventImages" + PathOf(8);
  EXPECT_TRUE(world::Await([&] { return Files::Exists(file); }));
  Files::WriteAllText(file, "half of a picture");
  RemoteImageDatabase::UnloadAllTextureData();
  Request(8);
  EXPECT_TRUE(world::Await([&] { return !Files::Exists(file); })) << "the damaged file is deleted";
  Request(8);
  ExpectWidths({8, 8, 8});  // the failed request is answered, too
}

TEST_F(RemoteImages, AFailedRequestIsAnsweredByALaterDownload) {
  isAvailable = false;
  Request(4);
  ASSERT_TRUE(world::Await([&] { return log.Has("Download failed"); }));
  isAvailable = true;
  Request(4);
  ExpectWidths({4, 4});  // the failed request is answered, too
}
