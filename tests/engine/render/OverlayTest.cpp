// Overlays, such as menus, are repainted only if the screen may have changed.
#include "engine/render/Overlay.h"
#include "tests/engine/render/DrawingTest.h"
using namespace engine;

struct CountedOverlay : Overlay {
  int paintCount = 0;
  bool isChanging = false;
  void Paint(int, int) override { ++paintCount; }
  // An empty list means that the overlay itself asks for no repainting. While isChanging is false,
  // paintCount therefore counts only the paintings that something else made necessary.
  std::vector<Box> ChangedAreas(int width, int height) override {
    return isChanging ? Overlay::ChangedAreas(width, height) : std::vector<Box>();
  }
  // Runs three frames, and returns in how many of them the overlay was painted.
  int PaintsInThreeFrames() {
    paintCount = 0;
    world::Frames(3);
    return paintCount;
  }
};

struct OverlayTest : DrawingTest {
  CountedOverlay menu;
};

TEST_F(OverlayTest, IsPaintedOnceAndThenWhileItChanges) {
  // The first frame paints the menu because it has never been shown; the other two find nothing
  // changed.
  EXPECT_EQ(menu.PaintsInThreeFrames(), 1);
  menu.isChanging = true;
  EXPECT_EQ(menu.PaintsInThreeFrames(), 3);
}

TEST_F(OverlayTest, IsRepaintedWhenTheScreenHasAnotherSize) {
  // Uses up the first painting, which would otherwise be counted below and hide a missing repaint.
  world::Frames();
  Screen::SetDeviceSize(48, 48);
  EXPECT_EQ(menu.PaintsInThreeFrames(), 1);
}

TEST_F(OverlayTest, IsRepaintedOverEachPictureOfACamera) {
  world::Frames();
  const Ref<Camera> camera = AddCamera();
  // The camera draws a new picture in each frame, and the menu has to be painted over it again.
  EXPECT_EQ(menu.PaintsInThreeFrames(), 3);
  camera->object->Destroy();
  EXPECT_EQ(menu.PaintsInThreeFrames(), 1) << "the camera's last picture has to be removed";
}

TEST_F(OverlayTest, IsNotRepaintedForCamerasThatRenderIntoATexture) {
  world::Frames();
  const Owned<RenderTexture> mirror = RenderTexture::Create(8, 8);
  AddCamera()->target = mirror.get();
  EXPECT_EQ(menu.PaintsInThreeFrames(), 0);
}
