#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/MarqueeText.h"

using namespace engine;
using namespace world;

namespace {

struct MarqueeTexts : BareInterface {
  static constexpr const char* longText = "Marlow 70 Grand Touring Special";
  static constexpr float hiddenWidth = 360;  // units; the part of the long text that doesn't fit into the box
  float Position() const { return label->rect.AnchoredPosition().x; }

  const Ref<MarqueeText> box = Create<MarqueeText>("widgets/marquee");
  const Ref<TextLabel> label = box->object->Child("Label")->Get<TextLabel>();
};

}  // namespace

TEST_F(MarqueeTexts, StandStillIfTheyFit) {
  box->SetText("Short");
  Play(4);
  EXPECT_EQ(Position(), 0);
}

TEST_F(MarqueeTexts, StartToMoveAfterTwoSeconds) {
  box->SetText(longText);
  Play(1.9);
  EXPECT_EQ(Position(), 0);
  Play(.5);
  EXPECT_LT(Position(), 0);
}

TEST_F(MarqueeTexts, LoopWithoutAVisibleJump) {
  box->SetText(longText);
  float leftmost = 0;
  float jump = 0;  // distance by which the label returns to the right at the start of a new loop
  float previous = 0;
  for (int i = 0; i < 1500; ++i) {  // enough frames for several loops
    Frames();
    leftmost = std::min(leftmost, Position());
    jump = std::max(jump, Position() - previous);
    previous = Position();
  }
  EXPECT_LT(leftmost, -hiddenWidth) << "the end of the text never comes into view";
  EXPECT_NEAR(jump, -leftmost, 5) << "the label should return once its second copy of the text is where the first one was";
}

TEST_F(MarqueeTexts, StopOnceTheyFit) {
  box->SetText(longText);
  Play(4);
  EXPECT_LT(Position(), 0);
  box->rect.SetWidth(2000);  // as after a rotation of the device
  Play(4);
  EXPECT_EQ(Position(), 0);
}

TEST_F(MarqueeTexts, LoseLineBreaksAtTheirEnd) {
  box->SetText(std::string(longText) + "\n");
  EXPECT_EQ(label->Text().find('\n'), std::string::npos);
}
