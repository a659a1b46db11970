// Each frame, a canvas only repaints what has changed. These tests check that it repaints enough, and not much more.
#include <epoxy/gl.h>
#include <random>
#include "engine/render/Material.h"
#include "engine/render/Overlay.h"
#include "tests/engine/interface/PaintingTest.h"
using namespace engine;

// Measures how much is repainted. This overlay reports no changes of its own, so it is only painted where other elements change.
struct RepaintMeter : Overlay {
  void Paint(int, int) override {
    int area[4];  // x, y, width, height
    glGetIntegerv(GL_SCISSOR_BOX, area);
    pixels += area[2] * area[3];
  }
  std::vector<Box> ChangedAreas(int, int) override { return {}; }
  // Runs a frame, and returns how many pixels are repainted in it.
  int PixelsOfNextFrame() {
    pixels = 0;
    world::Frames();
    return pixels;
  }

 private:
  int pixels = 0;
};

// ---- pictures: their texture or material can change while the properties of the element stay the same

struct PictureRepaintingTest : PaintingTest {
  PictureRepaintingTest() {
    picture->rect.Stretch();
    Fill(green.Packed());
    picture->SetTexture(photo.get());
    world::Frames(2);
  }
  void Fill(uint32_t pixel) {
    photo->pixels.assign(4, pixel);
    photo->Changed();
  }
  bool IsRepaintedInNextFrame() { return meter.PixelsOfNextFrame() > 0; }

  RepaintMeter meter;
  Owned<Texture> photo = Texture::Create(2, 2);
  Ref<RawImage> picture = SceneObject::Create("Picture", canvas)->Add<RawImage>();
};

TEST_F(PictureRepaintingTest, FollowsChangesOfATexture) {
  EXPECT_EQ(ColorAt(50, 50), green);
  EXPECT_FALSE(IsRepaintedInNextFrame());
  Fill(red.Packed());
  EXPECT_TRUE(IsRepaintedInNextFrame());
  EXPECT_EQ(ColorAt(50, 50), red);
}

TEST_F(PictureRepaintingTest, FollowsARenderTexture) {
  const Owned<RenderTexture> film = RenderTexture::Create(2, 2);
  picture->SetTexture(film.get());
  for (const Color& color : {green, red}) {
    film->Clear({color.r, color.g, color.b, 1});
    EXPECT_TRUE(IsRepaintedInNextFrame());
    EXPECT_EQ(ColorAt(50, 50), color);
  }
  EXPECT_FALSE(IsRepaintedInNextFrame());
}

TEST_F(PictureRepaintingTest, FollowsChangesOfAMaterial) {
  const Owned<Material> glow = Material::Create("Interface/Glow");
  picture->SetMaterial(glow.get());
  Fill(red.Packed());
  world::Frames(2);
  const Color withoutGlow = ColorAt(50, 50);
  glow->SetFloat("_Glow", 1);
  EXPECT_TRUE(IsRepaintedInNextFrame());
  EXPECT_NE(ColorAt(50, 50), withoutGlow);
  EXPECT_FALSE(IsRepaintedInNextFrame());
}

TEST_F(PictureRepaintingTest, ATransparentPictureDoesntGlowByDefault) {
  const Owned<Material> glow = Material::Create("Interface/Glow");
  picture->SetMaterial(glow.get());
  Fill(0);
  world::Frames();
  EXPECT_EQ(ColorAt(50, 50), black);
}

// ---- many elements

namespace {
struct Dice {
  std::mt19937 numbers{1};
  int Below(int limit) { return int(numbers() % unsigned(limit)); }
};
}  // namespace

// Moves, turns, hides, reorders or masks a box, or changes its shape.
static void ChangeSomething(Image& box, Dice& dice) {
  switch (dice.Below(6)) {
    case 0: {
      const float x = float(dice.Below(900)) / 10 - 10;
      const float y = float(dice.Below(60));
      box.rect.SetAnchoredPosition({x, y});
      break;
    }
    case 1: box.rect.Rotate({0, 0, dice.Below(90)}); break;
    case 2: box.object->SetActive(!box.object->IsSwitchedOn()); break;
    case 3: box.object->SetAsFirstSibling(); break;
    case 4: box.SetSprite(dice.Below(2) ? "shape/disc" : "shape/plain"); break;
    default:
      if (const Ref<Mask> mask = box.object->Get<Mask>()) mask->SetEnabled(!mask->IsEnabled());
      else box.object->Add<Mask>()->SetSprite(dice.Below(2) ? "shape/disc" : "");
  }
}

static Owned<Texture> DrawChangedParts() {
  world::Frames();
  return Display::Screenshot();
}
static Owned<Texture> DrawEverything() {
  Display::SetUnwatched(true);
  Display::SetUnwatched(false);  // forces a repaint of the whole screen
  world::Frames();
  return Display::Screenshot();
}

TEST_F(PaintingTest, RepaintedPartsMatchAFullRepaint) {
  Screen::SetDeviceSize(600, 600);  // large enough for several separate regions
  Dice dice;
  std::vector<Ref<Image>> boxes;
  for (int i = 0; i < 12; ++i) {
    const Ref<SceneObject> parent = i % 3 ? boxes.back()->object : canvas;  // three boxes within each other
    const float redness = float(dice.Below(2));
    const float greenness = float(dice.Below(2));
    const int x = dice.Below(60);
    const int y = dice.Below(60);
    const int width = 10 + dice.Below(40);
    const int height = 10 + dice.Below(40);
    boxes.push_back(AddBox(parent, {x, y}, {width, height}, {redness, greenness, 1, .5f}));
  }

  for (int change = 0; change < 300; ++change) {
    ChangeSomething(*boxes[size_t(dice.Below(12))], dice);
    const bool isDrawn = change % 3 == 0;  // several changes may come together
    if (!isDrawn) continue;
    const Owned<Texture> picture = DrawChangedParts();
    ASSERT_EQ(picture->pixels, DrawEverything()->pixels) << "change " << change;
  }
}

// Small changes don't cause a large repaint, even if they are far apart, and one of the elements appears and disappears.
TEST_F(PaintingTest, SmallMovingElementsAreRepaintedSeparately) {
  constexpr int screenSize = 600;  // pixels
  Screen::SetDeviceSize(screenSize, screenSize);
  RepaintMeter meter;
  std::vector<Ref<Image>> small;
  for (const Vector2& corner : {Vector2(2, 2), {90, 2}, {2, 90}, {90, 90}, {45, 45}, {45, 2}}) {
    small.push_back(AddBox(canvas, corner, {5, 5}, red));
    AddBox(canvas, {0, 0}, {100, 100}, green.TimesAlpha(.1f));  // a translucent box that covers the small box and doesn't change
  }
  world::Frames(2);
  for (int frame = 0; frame < 4; ++frame) {
    for (const Ref<Image>& box : small) box->rect.SetAnchoredPosition(box->rect.AnchoredPosition() + Vector2(.5f));
    small[3]->object->SetActive(frame % 2);
    const int pixels = meter.PixelsOfNextFrame();
    EXPECT_GT(pixels, 0);
    EXPECT_LT(pixels, screenSize * screenSize / 4);
  }
}

// ---- elements that disappear

TEST_F(PaintingTest, HiddenElementsCauseNoRepaint) {
  const Ref<CanvasGroup> hidden = SceneObject::Create("Hidden", canvas)->Add<CanvasGroup>();
  hidden->SetAlpha(0);
  const Ref<Image> spinner = AddBox(hidden->object, {0, 0}, {60, 60}, red);
  RepaintMeter meter;
  world::Frames(2);
  spinner->rect.SetAnchoredPosition({5, 5});
  EXPECT_EQ(meter.PixelsOfNextFrame(), 0);
}

// While elements are hidden, others may use their memory on the graphics card.
TEST_F(PaintingTest, HiddenElementsReappearUnchanged) {
  const Ref<CanvasGroup> boxes = SceneObject::Create("Boxes", canvas)->Add<CanvasGroup>();
  AddBox(boxes->object, {0, 0}, {20, 20}, red);
  AddBox(boxes->object, {50, 50}, {20, 20}, red);
  const Ref<CanvasGroup> texts = SceneObject::Create("Texts", canvas)->Add<CanvasGroup>();
  const auto label = SceneObject::Create("Label", texts->object)->Add<TextLabel>();
  label->rect.Stretch();
  label->SetText("many letters");
  for (const bool showsBoxes : {true, false, true}) {
    boxes->SetAlpha(showsBoxes ? 1 : 0);
    texts->SetAlpha(showsBoxes ? 0 : 1);
    world::Frames();
    EXPECT_EQ(ColorAt(60, 60) == red, showsBoxes);
  }
}

// The next canvas may be allocated at the same address, and must not be taken for the destroyed one.
TEST_F(PaintingTest, DestroyedCanvasesDisappearFromTheScreen) {
  const auto openPopup = [](float x) {
    const Ref<SceneObject> popup = CreateCanvas("Popup");
    AddBox(popup, {x, 0}, {20, 20}, red);
    return popup;
  };
  Ref<SceneObject> popup = openPopup(0);
  for (const float x : {40.f, 0.f, 60.f, 20.f}) {
    world::Frames(2);
    popup->DestroyAtFrameEnd();
    world::Frames();
    popup = openPopup(x);
    world::Frames();
    EXPECT_EQ(CountBrightPixels(), 20 * 20) << "more than one popup is visible";
  }
}
