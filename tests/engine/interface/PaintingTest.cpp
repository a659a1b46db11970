/*
 * Draws small scenes off screen and looks at the pixels, to check the order of drawing, masks,
 * faults, texts and resolutions. A test adds objects to the canvas of its base, runs frames so
 * that they are drawn, and then reads the last picture with ColorAt or CountBrightPixels. A change
 * shows up only in a later picture, so frames must run between a change and its check.
 */
#include "tests/engine/interface/PaintingTest.h"
#include "engine/interface/ParticleImage.h"
#include "engine/render/Camera.h"
using namespace engine;

// ---- order and masks

TEST_F(PaintingTest, LaterSiblingsLieOnTop) {
  AddBox(canvas, {0, 0}, {60, 60}, red);
  const Ref<Image> later = AddBox(canvas, {0, 0}, {20, 20}, green);
  world::Frames(2);
  EXPECT_EQ(ColorAt(10, 10), green);
  EXPECT_EQ(ColorAt(50, 50), red);
  // Now the small green box is drawn before the large red one, which covers it completely.
  later->object->SetAsFirstSibling();
  world::Frames();
  EXPECT_EQ(ColorAt(10, 10), red);
}

TEST_F(PaintingTest, ANestedCanvasCanBeDrawnInAnOrderOfItsOwn) {
  const Ref<Image> below = AddBox(canvas, {0, 0}, {50, 50}, green);
  below->object->Add<Canvas>()->DrawSeparately(-10);
  const Ref<Image> first = AddBox(canvas, {0, 0}, {30, 30}, red);
  // This makes the green box the later sibling, which would normally cover the red one. Only its
  // separate order of -10 puts it underneath.
  first->object->SetAsFirstSibling();
  world::Frames(2);
  EXPECT_EQ(ColorAt(10, 10), red) << "covered, as the first sibling usually is";
  EXPECT_EQ(ColorAt(40, 40), green);
}

TEST_F(PaintingTest, AMaskCutsDescendantsButNotItsOwnGraphic) {
  const Ref<Image> masked = AddBox(canvas, {0, 0}, {60, 60}, red);
  const Ref<Mask> mask = masked->object->Add<Mask>();
  // The child reaches from 40 to 100 in both directions and the mask from 0 to 60, so only the
  // square from 40 to 60 may stay green.
  AddBox(masked->object, {40, 40}, {60, 60}, green);
  world::Frames(2);
  EXPECT_EQ(ColorAt(50, 50), green);
  EXPECT_EQ(ColorAt(70, 70), black) << "visible outside the mask's rectangle";
  mask->SetSprite("shape/disc");
  world::Frames();
  // The disc has its middle at (30, 30) and a radius of 30. (45, 45) is about 21 away and thus
  // inside; (57, 57) is about 38 away and thus outside, but still on the red box, which its own
  // mask doesn't cut.
  EXPECT_EQ(ColorAt(45, 45), green);
  EXPECT_EQ(ColorAt(57, 57), red) << "visible outside the disc";
}

TEST_F(PaintingTest, AMaskWithoutAnAreaHidesItsDescendants) {
  // The box has no width, so nothing of the child may remain. If an empty area were treated like a
  // missing mask, the child would show at (30, 30).
  const Ref<Image> masked = AddBox(canvas, {0, 0}, {0, 60}, red);
  const Ref<Mask> mask = masked->object->Add<Mask>();
  AddBox(masked->object, {0, 0}, {60, 60}, green);
  for (const char* sprite : {"", "shape/disc"}) {
    mask->SetSprite(sprite);
    world::Frames(2);
    EXPECT_EQ(ColorAt(30, 30), black) << "mask: " << sprite;
  }
}

// ---- faults

struct FailingGraphic : Graphic {
  void Draw(Painter&, Box, const DrawContext&) override { throw std::runtime_error("out of paint"); }
};

TEST_F(PaintingTest, AnElementThatCantBeDrawnDoesntHideOthers) {
  // This element comes before the box among the siblings. Its exception must therefore be caught
  // before the box's turn, or the box would be missing from the picture.
  SceneObject::Create("Broken", canvas)->Add<FailingGraphic>();
  AddBox(canvas, {0, 0}, {60, 60}, red);
  world::CapturedLog log;
  world::Frames(2);
  EXPECT_EQ(ColorAt(10, 10), red);
  EXPECT_TRUE(log.Has("out of paint"));
}

// ---- texts

// A text of two characters that fill their whole boxes, so that its size can be measured by counting bright pixels.
struct TextPaintingTest : PaintingTest {
  TextPaintingTest() {
    label->rect.Stretch();
    label->SetText("\u2588\u2588");
    label->SetFontSize(30);
  }
  static int DrawAndMeasure() {
    world::Frames();
    return CountBrightPixels();
  }
  // Members are initialized after the base class, so the canvas already exists here, and before
  // the constructor's body, which uses the label.
  Ref<TextLabel> label = SceneObject::Create("Label", canvas)->Add<TextLabel>();
};

TEST_F(TextPaintingTest, ItsScaleStretchesAText) {
  const int fullSize = DrawAndMeasure();
  EXPECT_GT(fullSize, 300);
  label->rect.SetLocalScale({1, .25f, 1});  // the animation that opens a line of text also scales it
  // The tolerance is a quarter of the expected count, since the edges of the flattened letters may
  // fall between pixels.
  EXPECT_NEAR(DrawAndMeasure(), fullSize / 4, fullSize / 16);
}

TEST_F(TextPaintingTest, ATextCanBeUpsideDown) {
  const int upright = DrawAndMeasure();
  label->rect.SetAngle(180);
  // The count can't show which way the text faces, only that turning it doesn't make it vanish or
  // lose a part.
  EXPECT_NEAR(DrawAndMeasure(), upright, upright / 8);
}

TEST_F(TextPaintingTest, ATextFadesWithAllGroupsAroundIt) {
  for (SceneObject* object : {label->object, canvas.Get()}) {
    const auto group = object->Add<CanvasGroup>();
    // On black, an alpha of .2 gives at most 51 of 255, well below the 128 from which pixels are
    // counted. Setting it back to 1 afterwards matters, as the label's group would otherwise still
    // hide the text when the canvas has its turn.
    group->SetAlpha(.2f);
    EXPECT_EQ(DrawAndMeasure(), 0) << object->name;
    group->SetAlpha(1);
    EXPECT_GT(DrawAndMeasure(), 0) << object->name;
  }
}

TEST_F(TextPaintingTest, BothColorsOfATextFadeWithItsAlpha) {
  // This colour has an alpha of 1 and full red, the channel that is counted. The lower half would
  // stay bright if SetAlpha affected the upper colour alone.
  label->SetLower({1, .5f, .5f, 1});  // the colour at the bottom of the letters
  label->SetAlpha(0);
  EXPECT_EQ(DrawAndMeasure(), 0);
}

TEST_F(TextPaintingTest, OnlyTheVisibleCharactersAreDrawn) {
  const int both = DrawAndMeasure();
  label->SetVisibleCount(1);
  // The two characters are alike, so one of them makes up half of the pixels.
  EXPECT_NEAR(DrawAndMeasure(), both / 2, both / 16);
  label->SetVisibleCount(0);
  EXPECT_EQ(DrawAndMeasure(), 0);
}

// ---- resolutions

TEST_F(PaintingTest, IsSharpEvenOverAWorldWithFewerPixels) {
  Screen::SetResolution(50, 50);  // for cameras; the interface still has 100 x 100 pixels
  // A line with the width of a pixel: green in its lower half, red in the upper one.
  const Ref<Image> line = AddBox(canvas, {51, 0}, {1, 100}, red);
  // The mask cuts the green box, which is 60 wide, down to the line's single column. This way the
  // test also shows that masks are exact to the pixel.
  line->object->Add<Mask>();
  AddBox(line->object, {0, 0}, {60, 50}, green);

  // The neighbours at 50 and 52 must stay black. In a picture of 50 x 50 pixels, one pixel would
  // cover both columns 50 and 51, so the line could not be this thin.
  const auto expectSharpLine = [](const char* background) {
    world::Frames(2);
    EXPECT_EQ(ColorAt(51, 25), green) << background;
    EXPECT_EQ(ColorAt(51, 75), red) << background;
    EXPECT_EQ(ColorAt(50, 25), black) << background;
    EXPECT_EQ(ColorAt(52, 25), black) << background;
  };
  expectSharpLine("without a world");
  SceneObject::Create("Camera")->Add<Camera>()->clear = Camera::Clear::Color;
  expectSharpLine("over a world");
}

TEST_F(PaintingTest, ParticlesHaveTheirSizeInUnitsAtAnyResolution) {
  constexpr int size = 20;  // units
  for (const int pixelsPerUnit : {1, 2, 3}) {
    Screen::SetDeviceSize(100 * pixelsPerUnit, 100 * pixelsPerUnit);
    const Ref<ParticleSystem> spark = SceneObject::Create("Spark", canvas)->Add<ParticleSystem>();
    // The long life keeps the particle from disappearing before it is measured.
    spark->settings = {.life = 100, .size = size};
    spark->object->Add<ParticleImage>()->SetSprite("shape/plain");
    world::Frames(2);
    spark->Emit(1);
    world::Frames();
    // With 2 pixels per unit, the square has 40 x 40 = 1600 bright pixels, and the root gives back
    // 40 = 20 * 2.
    const double width = std::sqrt(double(CountBrightPixels()));  // the particle is a square
    EXPECT_NEAR(width, size * pixelsPerUnit, 1);
    // A particle left over from this round would be counted in the next one.
    spark->object->Destroy();
  }
}

// Decoded pictures don't repeat like other textures. Otherwise, the lowest line of pixels would be mixed with the highest one.
TEST_F(PaintingTest, APictureEndsAtItsEdges) {
  // Each of the two lines is stretched over 50 pixels. With linear filtering, the lowest row is
  // sampled so close to the edge that a repeating texture would mix in almost half of the red
  // line.
  const Owned<Texture> drawn = Texture::Create(2, 2);
  drawn->pixels = {green.Packed(), green.Packed(), red.Packed(), red.Packed()};  // the lower line first
  const Owned<Texture> decoded = Texture::Decode(drawn->EncodePng());
  const auto picture = SceneObject::Create("Picture", canvas)->Add<RawImage>();
  picture->rect.Stretch();
  picture->SetTexture(decoded.get());
  world::Frames(2);
  EXPECT_EQ(ColorAt(50, 0), green);
  EXPECT_EQ(ColorAt(50, 99), red);
}
