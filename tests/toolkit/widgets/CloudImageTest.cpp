/*
 * Downloads pictures from a game server that runs within the test, and checks what the image
 * widget shows before, during and after. Answers arrive while frames run, so tests wait for a
 * callback instead of a fixed time. The last test loads an opponent's avatar from the same server.
 */
#include "engine/net/HttpRequest.h"
#include "engine/storage/Files.h"
#include "game/meta/events/OpponentData.h"
#include "server/GameServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/CloudImage.h"

using namespace engine;

struct CloudImages : Interface {
  // Port 0 lets the system choose a free port, so addresses have to be built from the server's
  // own.
  CloudImages() { server.Start(/*port=*/0, Files::DataFolder()); }

  std::string AddressOf(const std::string& picture) const { return server.Address() + "../pictures/" + picture; }
  bool IsVisible(const char* part) const { return image->object->FindDescendant(part)->IsActive(); }
  void Download(const std::string& address) {  // waits for the server's answer
    bool isDone = false;
    image->Download(address, {this, [&isDone] { isDone = true; }});
    EXPECT_TRUE(world::Await([&] { return isDone; }));
  }

  // Declared before the image, so that it is destroyed after it.
  server::GameServer server;
  const Ref<CloudImage> image = Create<CloudImage>("widgets/cloud-image");
};

TEST_F(CloudImages, ShowARingForAMomentThenThePicture) {
  bool isDone = false;
  // Taken before the download starts, so that the measured time includes all of the delay.
  const double start = Clock::realTime;
  image->Download(AddressOf("looks.jpg"), {this, [&isDone] { isDone = true; }});
  EXPECT_TRUE(IsVisible("LoadingIndicator"));
  EXPECT_FALSE(IsVisible("Image"));

  ASSERT_TRUE(world::Await([&] { return isDone; }));
  const double tolerance = world::frameTime;  // the delay may end up to a frame too early
  EXPECT_GE(Clock::realTime - start, CloudImage::minimumLoadingDuration - tolerance);
  EXPECT_FALSE(IsVisible("LoadingIndicator"));
  EXPECT_TRUE(IsVisible("Image"));
}

TEST_F(CloudImages, CoverTheirFrameWithoutDistortion) {
  Download(AddressOf("looks.jpg"));
  const RectTransform& picture = image->object->FindDescendant("Image")->Get<RawImage>()->rect;
  EXPECT_NEAR(picture.Width() / picture.Height(), 800. / 450, .01);  // the size of looks.jpg
  constexpr float tolerance = .5f;                                   // units
  // Both sides must reach the frame's. As the proportions are kept, one of them may extend beyond
  // it.
  EXPECT_GE(picture.Width(), image->rect.Width() - tolerance);
  EXPECT_GE(picture.Height(), image->rect.Height() - tolerance);
}

TEST_F(CloudImages, StayEmptyIfThereIsNoPicture) {
  // The callback has to come for a missing picture too, or the wait in Download fails.
  Download(AddressOf("none.jpg"));
  EXPECT_FALSE(IsVisible("LoadingIndicator"));
  EXPECT_FALSE(IsVisible("Image"));
  EXPECT_FALSE(image->Picture());
}

// A recycled row of a list may show something else by the time its first picture arrives.
TEST_F(CloudImages, IgnoreThePictureOfAnEarlierDownload) {
  // Isn't awaited, so the next download replaces it while it may still be running.
  image->Download(AddressOf("looks.jpg"));
  Download(AddressOf("none.jpg"));
  // Both requests must be over, and the delay too, before a late first picture can be ruled out.
  EXPECT_TRUE(world::Await([] { return !HttpRequest::IsAnyRunning(); }));
  world::Play(.5);  // longer than CloudImage::minimumLoadingDuration
  EXPECT_FALSE(image->Picture());
}

// ---- avatars of opponents, which come from the same server

TEST_F(CloudImages, DownloadedAvatarsCanBeUnloaded) {
  Ref<Texture> avatar;
  const OpponentData::AvatarCallback onLoaded(this, [&](Ref<Texture> picture, bool /*isBuiltIn*/) { avatar = picture; });
  OpponentData::GetOpponentAvatarTexture(AddressOf("looks.jpg"), onLoaded);
  ASSERT_TRUE(world::Await([&] { return bool(avatar); }));
  OpponentData::DestroyOpponentAvatarTextures();
  // Nothing has assigned to avatar since, so it is empty only because the texture itself was
  // destroyed.
  EXPECT_FALSE(avatar);
}
