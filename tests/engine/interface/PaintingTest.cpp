#include <epoxy/gl.h>
#include <functional>
#include <random>
#include "engine/interface/Canvas.h"
#include "engine/interface/ParticleImage.h"
#include "engine/render/Camera.h"
#include "engine/render/Display.h"
#include "engine/render/Material.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

// Draws a canvas of 100 x 100 units, each of which is a pixel, with the OpenGL that the machine has.
struct PaintingTest : testing::Test {
  PaintingTest() {
    Screen::SetDeviceSize(100, 100);
    Display::Open(Display::Kind::OffScreen);
    canvas = SceneObject::Create("Canvas");
    canvas->Add<Canvas>()->SetScaling({100, 100});
  }
  ~PaintingTest() override { Display::Close(); }
  Ref<Image> AddBox(Ref<SceneObject> parent, Vector2 at, Vector2 size, Color color) {
    Ref<Image> box = SceneObject::Create("Box", parent)->Add<Image>();
    box->rect.SetPlace({{0, 0}, {0, 0}, {0, 0}, at, size});
    box->SetColor(color);
    return box;
  }
  // Returns the colour of a pixel; x and y count from the lower left
  uint32_t At(int x, int y) { return Display::Screenshot()->At(x, y) & 0xFFFFFF; }
  static int CountBrightPixels() {
    const Owned<Texture> picture = Display::Screenshot();
    return int(std::ranges::count_if(picture->pixels, [](uint32_t pixel) { return (pixel & 255) > 128; }));
  }
  // Has everything painted again in the next frame, as whenever SetUnwatched changes something.
  static void RepaintAll() {
    for (const bool isUnwatched : {true, false}) Display::SetUnwatched(isUnwatched);
  }

  Ref<SceneObject> canvas;
  static constexpr uint32_t red = 0x0000FF;  // in textures, red is in the lowest byte
  static constexpr uint32_t green = 0x00FF00;
  static constexpr uint32_t black = 0;
  static constexpr uint32_t opaque = 0xFF000000;  // alpha of a texture's pixel
};

// An overlay that reports no changes of its own, so it is only repainted where other elements have changed.
struct RepaintWitness : Overlay {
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

TEST_F(PaintingTest, LaterSiblingsLieOnTop) {
  AddBox(canvas, {0, 0}, {60, 60}, {1, 0, 0, 1});
  Ref<Image> later = AddBox(canvas, {0, 0}, {20, 20}, {0, 1, 0, 1});
  world::Frames(2);
  EXPECT_EQ(At(10, 10), green);
  EXPECT_EQ(At(50, 50), red);
  later->object->SetAsFirstSibling();
  world::Frames();
  EXPECT_EQ(At(10, 10), red);
}

TEST_F(PaintingTest, AMaskCutsDescendantsButNotItsOwnGraphic) {
  Ref<Image> red60 = AddBox(canvas, {0, 0}, {60, 60}, {1, 0, 0, 1});
  Ref<Mask> mask = red60->object->Add<Mask>();
  AddBox(red60->object, {40, 40}, {60, 60}, {0, 1, 0, 1});
  world::Frames(2);
  EXPECT_EQ(At(50, 50), green);
  EXPECT_EQ(At(70, 70), black) << "visible outside the mask's rectangle";
  mask->SetSprite("shape/disc");
  world::Frames();
  EXPECT_EQ(At(45, 45), green);
  EXPECT_EQ(At(57, 57), red) << "visible outside the disc";
}

// A text of two characters that fill their whole boxes, so that its size can be measured by counting bright pixels.
struct TextPainting : PaintingTest {
  TextPainting() {
    label->rect.Stretch();
    label->SetText("\u2588\u2588");
    label->SetFontSize(30);
  }
  int BrightPixels() {
    world::Frames();
    return CountBrightPixels();
  }
  Ref<TextLabel> label = SceneObject::Create("Label", canvas)->Add<TextLabel>();
};

TEST_F(TextPainting, IsStretchedByItsScale) {
  const int all = BrightPixels();
  EXPECT_GT(all, 300);
  label->rect.SetLocalScale({1, .25f, 1});  // the animation that opens a line of text also scales it
  EXPECT_NEAR(BrightPixels(), all / 4, all / 16);
}

TEST_F(TextPainting, FadesWithAllGroupsAroundIt) {
  for (SceneObject* object : {label->object, canvas.Get()}) {
    auto group = object->Add<CanvasGroup>();
    group->SetAlpha(.2f);
    EXPECT_EQ(BrightPixels(), 0) << object->name;
    group->SetAlpha(1);
    EXPECT_GT(BrightPixels(), 0) << object->name;
  }
}

TEST_F(TextPainting, BothItsColorsFadeWithItsAlpha) {
  label->SetLower({1, .5f, .5f, 1});  // the colour at the bottom of the letters
  label->SetAlpha(0);
  EXPECT_EQ(BrightPixels(), 0);
}

TEST_F(TextPainting, ShowsOnlyTheVisibleCharacters) {
  const int both = BrightPixels();
  label->SetVisibleCount(1);
  EXPECT_NEAR(BrightPixels(), both / 2, both / 16);
  label->SetVisibleCount(0);
  EXPECT_EQ(BrightPixels(), 0);
}

TEST_F(PaintingTest, ANestedCanvasCanBeDrawnInAnOrderOfItsOwn) {
  Ref<Image> below = AddBox(canvas, {0, 0}, {50, 50}, {0, 1, 0, 1});
  below->object->Add<Canvas>()->DrawSeparately(-10);
  AddBox(canvas, {0, 0}, {30, 30}, {1, 0, 0, 1})->object->SetAsFirstSibling();
  world::Frames(2);
  EXPECT_EQ(At(10, 10), red) << "covered, as the first sibling usually is";
  EXPECT_EQ(At(40, 40), green);
}

TEST_F(PaintingTest, IsSharpWhenTheWorldHasALowerResolution) {
  Screen::SetResolution(50, 50);
  Ref<Image> frame = AddBox(canvas, {51, 0}, {1, 100}, {1, 0, 0, 1});
  frame->object->Add<Mask>();
  AddBox(frame->object, {0, 0}, {60, 50}, {0, 1, 0, 1});
  for (const bool hasWorld : {false, true}) {
    if (hasWorld) SceneObject::Create("Eye")->Add<Camera>()->clear = Camera::Clear::Color;
    world::Frames(2);
    for (const auto& [x, y, color] : {std::tuple(51, 25, green), {51, 75, red}, {50, 25, black}, {52, 25, black}})
      EXPECT_EQ(At(x, y), color) << x << ", " << y << (hasWorld ? " over a world" : "");
  }
}

// Elements that were hidden reappear unchanged, even if others have used their memory on the graphics card.
TEST_F(PaintingTest, HiddenElementsReappearUnchanged) {
  Ref<CanvasGroup> boxes = SceneObject::Create("Boxes", canvas)->Add<CanvasGroup>();
  Ref<CanvasGroup> others = SceneObject::Create("Others", canvas)->Add<CanvasGroup>();
  AddBox(boxes->object, {0, 0}, {20, 20}, {1, 0, 0, 1});
  AddBox(boxes->object, {50, 50}, {20, 20}, {1, 0, 0, 1});
  auto label = SceneObject::Create("Label", others->object)->Add<TextLabel>();
  label->rect.Stretch();
  label->SetText("many letters");
  for (bool isFirst : {true, false, true}) {
    boxes->SetAlpha(isFirst);
    others->SetAlpha(!isFirst);
    world::Frames();
    EXPECT_EQ(At(60, 60) == red, isFirst);
  }
}

TEST_F(PaintingTest, ParticlesHaveTheirSizeInUnitsAtAnyResolution) {
  constexpr int size = 20;  // units
  for (const int pixelsPerUnit : {1, 2, 3}) {
    Screen::SetDeviceSize(100 * pixelsPerUnit, 100 * pixelsPerUnit);
    const Ref<ParticleSystem> spark = SceneObject::Create("Spark", canvas)->Add<ParticleSystem>();
    spark->settings = {.life = 100, .size = size};
    spark->object->Add<ParticleImage>()->SetSprite("shape/plain");
    world::Frames(2);
    spark->Emit(1);
    world::Frames();
    EXPECT_NEAR(std::sqrt(double(CountBrightPixels())), size * pixelsPerUnit, 1);
    spark->object->Destroy();
  }
}

// A picture is repainted when its texture or material changes, even if the element's own properties stay the same; and only then.
struct PictureRepainting : PaintingTest {
  PictureRepainting() {
    picture->rect.Stretch();
    photo->pixels.assign(4, opaque | green);
    picture->SetTexture(photo.get());
    world::Frames(2);
  }
  bool IsRepainted() { return witness.PixelsOfNextFrame() > 0; }
  RepaintWitness witness;
  Owned<Texture> photo = Texture::Create(2, 2);
  Ref<RawImage> picture = SceneObject::Create("Picture", canvas)->Add<RawImage>();
};

TEST_F(PictureRepainting, FollowsChangesOfATexture) {
  EXPECT_EQ(At(50, 50), green);
  EXPECT_FALSE(IsRepainted());
  photo->pixels.assign(4, opaque | red);
  photo->Changed();
  EXPECT_TRUE(IsRepainted());
  EXPECT_EQ(At(50, 50), red);
}

TEST_F(PictureRepainting, FollowsARenderTexture) {
  const Owned<RenderTexture> film = RenderTexture::Create(2, 2);
  picture->SetTexture(film.get());
  for (uint32_t color : {green, red}) {
    film->Clear(color == green ? Vector4(0, 1, 0, 1) : Vector4(1, 0, 0, 1));
    EXPECT_TRUE(IsRepainted());
    EXPECT_EQ(At(50, 50), color);
  }
  EXPECT_FALSE(IsRepainted());
}

TEST_F(PictureRepainting, FollowsChangesOfAMaterial) {
  const Owned<Material> glow = Material::Create("Interface/Glow");
  picture->SetMaterial(glow.get());
  photo->pixels.assign(4, 0);  // only the glow is visible
  photo->Changed();
  world::Frames();
  EXPECT_EQ(At(50, 50), black);
  photo->pixels.assign(4, opaque | red);
  photo->Changed();
  world::Frames();
  const uint32_t before = At(50, 50);
  glow->SetFloat("_Glow", 1);
  EXPECT_TRUE(IsRepainted());
  EXPECT_NE(At(50, 50), before);
  EXPECT_FALSE(IsRepainted());
}

TEST_F(PictureRepainting, IgnoresHiddenElements) {
  const Ref<CanvasGroup> hidden = SceneObject::Create("Hidden", canvas)->Add<CanvasGroup>();
  hidden->SetAlpha(0);
  const Ref<Image> spinner = AddBox(hidden->object, {0, 0}, {60, 60}, {1, 0, 0, 1});
  world::Frames(2);
  spinner->rect.SetAnchoredPosition({5, 5});
  EXPECT_FALSE(IsRepainted());
}

// Moves, turns, hides, reorders or masks a box, or changes its shape. any: returns a random number below its argument
static void ChangeSomething(const Ref<Image>& box, const std::function<int(int)>& any) {
  switch (any(6)) {
    case 0: {
      const float x = float(any(900)) / 10 - 10, y = float(any(60));
      box->rect.SetAnchoredPosition({x, y});
      break;
    }
    case 1: box->rect.Rotate({0, 0, any(90)}); break;
    case 2: box->object->SetActive(!box->object->IsSwitchedOn()); break;
    case 3: box->object->SetAsFirstSibling(); break;
    case 4: box->SetSprite(any(2) ? "shape/disc" : "shape/plain"); break;
    default:
      if (const Ref<Mask> mask = box->object->Get<Mask>()) mask->SetEnabled(!mask->IsEnabled());
      else box->object->Add<Mask>()->SetSprite(any(2) ? "shape/disc" : "");
  }
}

// Repainting only the changed parts has to give the same picture as repainting everything.
TEST_F(PaintingTest, RepaintedPartsMatchAFullRepaint) {
  Screen::SetDeviceSize(600, 600);  // large enough for several separate regions
  std::mt19937 chance(1);
  auto any = [&](int below) { return int(chance() % unsigned(below)); };
  std::vector<Ref<Image>> boxes;
  for (int i = 0; i < 12; ++i) {
    const Ref<SceneObject> parent = i % 3 ? boxes.back()->object : canvas;
    const float r = float(any(2)), g = float(any(2));  // drawn one by one, since compilers evaluate arguments in different orders
    const int x = any(60), y = any(60), width = 10 + any(40), height = 10 + any(40);
    boxes.push_back(AddBox(parent, {x, y}, {width, height}, {r, g, 1, .5f}));
  }
  for (int change = 0; change < 300; ++change) {
    ChangeSomething(boxes[size_t(any(12))], any);
    if (change % 3) continue;  // compares the pictures after every third change
    world::Frames();
    const Owned<Texture> partly = Display::Screenshot();
    RepaintAll();
    world::Frames();
    ASSERT_EQ(partly->pixels, Display::Screenshot()->pixels) << "change " << change;
  }
}

// Small changes don't cause a large repaint, even if they are far apart, and one of the elements appears and disappears.
TEST_F(PaintingTest, SmallMovingElementsAreRepaintedSeparately) {
  RepaintWitness witness;
  Screen::SetDeviceSize(600, 600);
  std::vector<Ref<Image>> small;
  for (const Vector2& at : {Vector2(2, 2), {90, 2}, {2, 90}, {90, 90}, {45, 45}, {45, 2}}) {
    small.push_back(AddBox(canvas, at, {5, 5}, {1, 0, 0, 1}));
    AddBox(canvas, {0, 0}, {100, 100}, {0, 1, 0, .1f});
  }
  world::Frames(2);
  for (int frame = 0; frame < 4; ++frame) {
    for (const Ref<Image>& box : small) box->rect.SetAnchoredPosition(box->rect.AnchoredPosition() + Vector2(.5f));
    small[3]->object->SetActive(frame % 2);
    const int pixels = witness.PixelsOfNextFrame();
    EXPECT_GT(pixels, 0);
    EXPECT_LT(pixels, 600 * 600 / 4);
  }
}

// Decoded pictures don't repeat like other textures. Otherwise, the lowest line of pixels would be mixed with the highest one.
TEST_F(PaintingTest, APictureEndsAtItsEdges) {
  const Owned<Texture> drawn = Texture::Create(2, 2);
  drawn->pixels = {opaque | green, opaque | green, opaque | red, opaque | red};  // the lower line first
  const Owned<Texture> read = Texture::Decode(drawn->EncodePng());
  auto picture = SceneObject::Create("Picture", canvas)->Add<RawImage>();
  picture->rect.Stretch();
  picture->SetTexture(read.get());
  world::Frames(2);
  EXPECT_EQ(At(50, 0), green);
  EXPECT_EQ(At(50, 99), red);
}

// The next canvas may be allocated at the same address, and must not be taken for the destroyed one.
TEST_F(PaintingTest, DestroyedCanvasesDisappearFromTheScreen) {
  struct Host : Component {
    Routine Close(Ref<SceneObject> popup) {
      co_await EndOfFrame();
      popup->Destroy();
    }
  };
  const Ref<Host> host = canvas->Add<Host>();
  auto open = [&](float at) {
    const Ref<SceneObject> popup = SceneObject::Create("Popup");
    popup->Add<Canvas>()->SetScaling({100, 100});
    AddBox(popup, {at, 0}, {20, 20}, {1, 0, 0, 1});
    return popup;
  };
  Ref<SceneObject> popup = open(0);
  for (float at : {40.f, 0.f, 60.f, 20.f}) {
    world::Frames(2);
    host->StartRoutine(host->Close(popup));
    world::Frames();
    popup = open(at);
    world::Frames();
    int count = 0;
    const Owned<Texture> picture = Display::Screenshot();
    for (uint32_t pixel : picture->pixels) count += (pixel & 0xFFFFFF) == red;
    EXPECT_EQ(count, 400);
  }
}
