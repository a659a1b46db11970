/*
 * Lets three texts take turns and records which one is visible. The test's manager starts the
 * rotation as soon as UpdateStates is called, and a template supplies the texts and the index of
 * the key text. The tests sample the visible names or collect the names that the callback reports.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/RotatingTexts.h"

using namespace engine;
using namespace world;

namespace {

struct TestTexts : RotatingTextManager {
  void Init(const std::any&) override {}
  void UpdateStates() override { StartRotating(); }
};
REGISTER(TestTexts);

// Three texts, A to C. Each is shown for 3 s.
struct RotatingTexts : BareInterface {
  RotatingTexts() {
    Templates::SetText(
        "test/text", R"({ "CanvasGroup": {}, "RaceModuleButtonText": {}, "children": { "Text": { "TextLabel": {} } } })");
    Templates::SetText("test/texts", R"({ "TestTexts": { "buttonTexts": "*", "keyIndex": 2 },
        "children": { "A": { "use": "test/text" }, "B": { "use": "test/text" }, "C": { "use": "test/text" } } })");
    texts = Create<TestTexts>("test/texts");
  }
  // The high limit for alpha leaves out texts that are still fading. If two texts were fully
  // visible at once, both names would appear in the result.
  std::string VisibleTexts() const {
    std::string names;
    for (auto& text : texts->object->All<RaceModuleButtonText>(Scope::Descendants))
      if (text->GetCanvasGroup()->Alpha() > .99f) names += text->object->name;
    return names;
  }
  Ref<TestTexts> texts;
};

}  // namespace

TEST_F(RotatingTexts, AppearInTurn) {
  texts->UpdateStates();
  Play(1);  // so that the texts are checked 1 s after each change
  std::string shown;
  // Samples after 1, 4, 7 and 10 s. The fourth sample falls into the second round and shows A
  // again.
  for (int i = 0; i < 4; ++i) {
    shown += VisibleTexts();
    Play(3);
  }
  EXPECT_EQ(shown, "ABCA");
}

TEST_F(RotatingTexts, ReportTheKeyTextAndEachNewRound) {
  std::string reported;
  // The index counts from 0, so 2 is C. The callback runs for it, and once more when the round
  // starts over with A.
  texts->OnKeyIndexReached = {texts.Get(), [&] { reported += texts->CurrentButtonText()->object->name; }};
  texts->UpdateStates();
  Play(11);  // until the first text is shown again
  EXPECT_EQ(reported, "CA");
}
