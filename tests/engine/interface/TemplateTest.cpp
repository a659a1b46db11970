#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

namespace {

struct Price {
  std::string name;
  int gold = 0;
  Ref<TextLabel> label;
  void Declare(Declaration& d) {
    FIELD(name);
    FIELD(gold);
    FIELD(label);
  }
};

class TestMenu : public Component {
 public:
  std::vector<Price> prices;
  Ref<TextLabel> title;
  Ref<Button> close;
  Ref<Image> badge;
  std::vector<Ref<Toggle>> switches;
  std::string opened;
  void Open(std::string what) { opened += what; }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(title);
    FIELD(close);
    OPTIONAL(badge);
    FIELD(switches);
    FIELD(prices);
    CALL(Open);
  }
};
REGISTER(TestMenu);

// Loads a template from this text, and returns the errors that are reported.
std::string ErrorsOf(const std::string& text) {
  Templates::SetText("faulty", text);
  try {
    Templates::Load("faulty");
  } catch (const TemplateError& e) {
    return e.what();
  }
  return "";
}

struct TemplateTest : testing::Test {
  TemplateTest() {
    Screen::SetDeviceSize(1080, 1920);
    Templates::SetText("row", R"({ "rect": ["top", 0, 0, "50%-16", 40], "Button": {},
      "children": { "Title": { "TextLabel": { "text": "plain", "size": 20 } } } })");
  }
  static void Turn(int width, int height) {
    Screen::SetDeviceSize(width, height);
    world::Frames();
  }
};

}  // namespace

// A menu with two rows that change the template "row", a button, and a list of two toggles.
struct MenuTemplateTest : TemplateTest {
  MenuTemplateTest() {
    Templates::SetText("switch", R"({ "Toggle": {} })");
    Templates::SetText("menu", R"--({ "rect": "fill", // a comment
      "TestMenu": { "title": "Row2/Title", "switches": "List/*", },
      "children": {
        "Row": {
          "use": "row", "repeat": 2,
          "set": { "Title": {
            "TextLabel": { "text": "set", "size@landscape": 30 },
            "children": { "Mark": { "use": "switch" } }
          } }
        },
        "Close": { "use": "row", "Button": { "onClick": ["Open(a)", "Open(b)"] }, "active@landscape": false },
        "List": { "children": {
          "A": { "use": "switch" },
          "B": { "use": "switch" }
        } }
      } })--");
    canvas->Add<Canvas>();
    original = Templates::Make("menu", canvas);
  }
  Ref<SceneObject> canvas = SceneObject::Create("Canvas");
  Ref<SceneObject> original;
};

TEST_F(MenuTemplateTest, ReusesAndChangesAnotherTemplate) {
  for (const char* row : {"Row1", "Row2"}) {
    const Ref<SceneObject> title = original->Child(row)->Child("Title");
    EXPECT_EQ(title->Get<TextLabel>()->Text(), "set");
    EXPECT_EQ(title->Get<TextLabel>()->FontSize(), 20) << "as in the original";
    EXPECT_TRUE(title->Child("Mark")->Get<Toggle>());
  }
  EXPECT_EQ(RectOf(original->Child("Row1"))->Size(), Vector2(1080 / 2 - 16, 40));
}

TEST_F(MenuTemplateTest, CopiesReferToTheirOwnParts) {
  auto copy = original->Copy(canvas);
  original->Destroy();
  Ref<TestMenu> menu = copy->Get<TestMenu>();
  ASSERT_TRUE(menu->title);
  EXPECT_EQ(menu->title->object, copy->Child("Row2/Title").Get());
  EXPECT_EQ(menu->switches.size(), 2u);
  ASSERT_TRUE(menu->close);
  menu->close->Press();
  EXPECT_EQ(menu->opened, "ab");
}

TEST_F(MenuTemplateTest, CopiesAdaptToTheShapeOfTheScreen) {
  auto copy = original->Copy(canvas);
  original->Destroy();
  Ref<TestMenu> menu = copy->Get<TestMenu>();
  for (const bool isPortrait : {true, false, true}) {
    if (isPortrait) Turn(1080, 1920);
    else Turn(1920, 1080);
    EXPECT_EQ(menu->close->object->IsActive(), isPortrait);
    EXPECT_EQ(menu->title->FontSize(), isPortrait ? 20 : 30);
  }
}

TEST_F(TemplateTest, RecordsAdaptToTheScreenFieldByField) {
  Templates::SetText("panel", R"({ "rect": { "anchorMin": [0, 0], "anchorMax": [0, 0], "position": [10, 20], "size": [100, 50] },
    "rect@landscape": { "position": [30, 40], "size": [200, 60] } })");
  auto canvas = SceneObject::Create("Canvas");
  canvas->Add<Canvas>();
  const Placement& place = RectOf(Templates::Make("panel", canvas))->Place();
  Turn(1920, 1080);
  EXPECT_EQ(place.position, Vector2(30, 40));
  EXPECT_EQ(place.size, Vector2(200, 60));
  EXPECT_EQ(place.anchorMax, Vector2(0, 0));
  Turn(1080, 1920);
  EXPECT_EQ(place.position, Vector2(10, 20));
  EXPECT_EQ(place.size, Vector2(100, 50));
  EXPECT_THAT(ErrorsOf(R"({ "rect": ["top", 0, 0, 9, 9], "rect@landscape": { "size": [1, 1] } })"),
      testing::HasSubstr("a record in one shape only"));
}

TEST_F(TemplateTest, ErrorsNameFileLineAndObject) {
  EXPECT_THAT(ErrorsOf("{ \"Image\": {\n \"colour\": 1 } }"),
      testing::StartsWith("faulty.json:2: faulty: Image has no field \"colour\"; it has color"));
  EXPECT_EQ(ErrorsOf("{ \"children\": {\n\n \"A\": { \"Image\": { \"color\": \"#12\" } } } }"),
      "faulty.json:3: A: Image.color can't be \"#12\"");
  EXPECT_EQ(ErrorsOf("{ \"Image\": {\n \"color\": 12\n } }"), "faulty.json:2: faulty: Image.color can't be \"12\"");
  EXPECT_THAT(ErrorsOf("{ \"children\": { \"A\": 1, } \n ] }"), testing::StartsWith("faulty.json:2: "));
}

TEST_F(TemplateTest, ErrorsSayWhatIsMissing) {
  EXPECT_THAT(ErrorsOf(R"({ "TestMenu": {} })"), testing::HasSubstr("TestMenu.title needs a child of that name"));
  EXPECT_THAT(ErrorsOf(R"({ "use": "row", "set": { "Tittle": {} } })"),
      testing::EndsWith(R"("set" needs exactly one "Tittle" below this object)"));
  EXPECT_THAT(ErrorsOf(R"({ "use": "faulty" })"), testing::HasSubstr("contains itself"));
  EXPECT_THAT(
      ErrorsOf(R"({ "use": "row", "Button": { "onClick": "Fly" } })"), testing::HasSubstr(R"(Button.onClick can't be "Fly")"));
}

TEST_F(TemplateTest, RecordsAreReadAndCopied) {
  Templates::SetText("shop", R"({ "TestMenu": { "title": null, "close": null,
      "prices": [{ "name": "hood", "gold": 5 }, { "name": "wing", "label": "Wing/Title" }] },
    "children": { "Wing": { "use": "row" } } })");
  Ref<SceneObject> shop = Templates::Make("shop")->Copy();
  const std::vector<Price>& prices = shop->Get<TestMenu>()->prices;
  ASSERT_EQ(prices.size(), 2u);
  EXPECT_EQ(prices[0].gold, 5);
  EXPECT_EQ(prices[1].name, "wing");
  EXPECT_FALSE(prices[0].label);
  EXPECT_EQ(prices[1].label->object->Parent(), shop->Child("Wing"));
}

TEST_F(TemplateTest, RecordsHaveOnlyTheirOwnFields) {
  EXPECT_THAT(ErrorsOf(R"({ "TestMenu": { "title": null, "close": null, "prices": [{ "cash": 1 }] } })"),
      testing::HasSubstr("prices has no \"cash\""));
}

// A screen without a file gets a template with a child for each of its references.
TEST_F(TemplateTest, MissingFilesGiveADraft) {
  Ref<TestMenu> menu = SceneObject::AddToScene(Templates::Load("screens/TestMenu"))->Get<TestMenu>();
  EXPECT_TRUE(menu->close);
  EXPECT_TRUE(menu->title);
  EXPECT_TRUE(menu->badge);
}
