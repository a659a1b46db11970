#include "engine/net/HttpRequest.h"
#include "engine/storage/Files.h"
#include "game/meta/events/OpponentData.h"
#include "server/GameServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/CloudImage.h"

using namespace engine;

struct CloudImageTest : Interface {
  server::GameServer server;
  const Ref<SceneObject> frame = Templates::Make("widgets/cloud-image", screens->Canvas()->object);
  CloudImageTest() { server.Start(0, Files::DataFolder()); }

  std::string AddressOf(const std::string& picture) const { return server.Address() + "../pictures/" + picture; }
  bool Shows(const char* part) { return frame->FindDescendant(part)->IsActive(); }
  // Downloads a picture, and returns the seconds until the answer.
  double Download(const std::string& address) {
    const double start = Clock::realTime;
    bool isDone = false;
    frame->Get<CloudImage>()->Download(address, {this, [&isDone] { isDone = true; }});
    EXPECT_TRUE(Shows("LoadingIndicator"));
    EXPECT_FALSE(Shows("Image"));
    EXPECT_TRUE(world::Await([&] { return isDone; }));
    EXPECT_FALSE(Shows("LoadingIndicator"));
    return Clock::realTime - start;
  }
};

TEST_F(CloudImageTest, ShowsARingThenAPictureThatCoversItsFrame) {
  const double tolerance = world::frameTime;  // the delay may end up to a frame too early
  EXPECT_GE(Download(AddressOf("looks.jpg")), CloudImage::minimumLoadingDuration - tolerance);
  ASSERT_TRUE(Shows("Image"));
  const RectTransform& picture = frame->FindDescendant("Image")->Get<RawImage>()->rect;
  EXPECT_NEAR(picture.Width() / picture.Height(), 800. / 450, .01);  // the size of looks.jpg
  EXPECT_GE(picture.Width(), frame->Get<RectTransform>()->Width() - .5f);
  EXPECT_GE(picture.Height(), frame->Get<RectTransform>()->Height() - .5f);
}

TEST_F(CloudImageTest, ShowsNothingIfThereIsNoPicture) {
  Download(AddressOf("none.jpg"));
  EXPECT_FALSE(Shows("Image"));
  EXPECT_FALSE(frame->Get<CloudImage>()->Picture());
}

// A recycled row of a list may show something else by the time its first picture arrives.
TEST_F(CloudImageTest, IgnoresThePictureOfAnEarlierDownload) {
  frame->Get<CloudImage>()->Download(AddressOf("HeroEscort_Round_01_Race01.jpg"), {});
  Download(AddressOf("none.jpg"));
  EXPECT_TRUE(world::Await([] { return !HttpRequest::IsAnyRunning(); }));
  world::Play(.5);
  EXPECT_FALSE(frame->Get<CloudImage>()->Picture());
}

TEST_F(CloudImageTest, AvatarsOfOpponentsCanBeUnloaded) {
  Ref<Texture> face;
  const OpponentData::AvatarCallback shown(this, [&](Ref<Texture> picture, bool) { face = picture; });
  OpponentData::GetOpponentAvatarTexture(AddressOf("looks.jpg"), shown);
  ASSERT_TRUE(world::Await([&] { return bool(face); }));
  OpponentData::DestroyOpponentAvatarTextures();
  EXPECT_FALSE(face);
}
