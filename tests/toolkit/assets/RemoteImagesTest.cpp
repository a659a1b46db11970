#include <atomic>
#include "engine/render/Texture.h"
#include "engine/storage/Files.h"
#include "tests/HttpServer.h"
#include "tests/World.h"
#include "toolkit/assets/RemoteImages.h"

using namespace engine;

namespace {

// A server with two pictures, which are told apart by their widths, and the picture of an event, which can be either of them.
struct RemoteImages : testing::Test {
  std::atomic<bool> isAvailable = true;
  HttpServer server;
  world::CapturedLog log;
  std::vector<int> receivedWidths;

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
  static std::string FileOf(int width) { return Files::DataFolder() + "/EventImages" + PathOf(width); }

  // Tells the game the current address of the event's picture, and requests the picture. width: identifies the picture
  void Request(int width) {
    const auto item = RemoteImageDatabase::Get("event", server.Address() + PathOf(width), "EventImages");
    item->GetTexture(Then([this](Ref<Texture> texture) { receivedWidths.push_back(texture->Width()); }));
  }
  void ExpectWidths(const std::vector<int>& expected) {
    EXPECT_TRUE(world::Await([&] { return receivedWidths.size() >= expected.size(); }));
    EXPECT_EQ(receivedWidths, expected);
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

TEST_F(RemoteImages, AnOutdatedDownloadIsReplaced) {
  Request(4);
  Request(8);  // before the first picture has arrived
  ExpectWidths({8, 8});
}

TEST_F(RemoteImages, ADamagedFileIsDownloadedAgain) {
  Request(8);
  ExpectWidths({8});
  ASSERT_TRUE(world::Await([&] { return Files::Exists(FileOf(8)); }));
  Files::WriteAllText(FileOf(8), "half of a picture");
  RemoteImageDatabase::UnloadAllTextureData();

  Request(8);
  EXPECT_TRUE(world::Await([&] { return !Files::Exists(FileOf(8)); })) << "the damaged file is still there";
  Request(8);
  ExpectWidths({8, 8, 8});  // the failed request is answered, too
}

TEST_F(RemoteImages, AFailedRequestIsAnsweredByALaterDownload) {
  isAvailable = false;
  Request(4);
  ASSERT_TRUE(world::Await([&] { return log.Has("Download failed"); }));
  isAvailable = true;
  Request(4);
  ExpectWidths({4, 4});
}
