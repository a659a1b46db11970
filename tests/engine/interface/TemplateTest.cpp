/*
 * Builds scene objects from JSON templates and checks their fields, their copies, their reaction
 * to turning the screen, and the errors for faulty texts. Templates are registered by name with
 * SetText, then Make or Load reads them and fills the fields that a component lists in Declare.
 * Templates can use each other by name, so the fixtures register the shared "row" first and build
 * larger ones on it.
 */
#include "engine/core/Register.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Template.h"
#include "engine/window/Screen.h"
#include "tests/World.h"
using namespace engine;

// ---- a component with all kinds of fields, which the templates of these tests fill

namespace {
// A record, not a component: it exists only as an element of a list in TestMenu. Its reference has
// to be resolved, and redirected in copies, just like those of the component itself.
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

// Templates reach only what Declare lists. A template has to settle `title` and `close`: by a
// path, by null, or by having a child of that name. `badge` is optional and may be left out
// without an error.
class TestMenu : public Component {
 public:
  Ref<TextLabel> title;
  Ref<Button> close;
  Ref<Image> badge;
  std::vector<Ref<Toggle>> switches;
  std::vector<Price> prices;
  std::string opened;
  // Appends instead of assigning, so that a test sees how many calls came and in which order.
  void Open(std::string what) { opened += what; }
  void Declare(Declaration& d) override {
    Component::Declare(d);
    FIELD(title);
    FIELD(close);
    OPTIONAL(badge);
    FIELD(switches);
    FIELD(prices);
    // Makes the method callable by name from a template, where "Open(a)" passes the text "a".
    CALL(Open);
  }
};
REGISTER(TestMenu);
}  // namespace

// ---- what templates can do

struct TemplateTest : testing::Test {
  TemplateTest() {
    // The screen is global, and an earlier test may have left it in landscape.
    TurnToPortrait();
    canvas = SceneObject::Create("Canvas");
    canvas->Add<Canvas>();
    // The width "50%-16" is relative to the parent: 1080 / 2 - 16 = 524 units on the portrait
    // canvas.
    Templates::SetText("row", R"({
      "rect": ["top", 0, 0, "50%-16", 40],
      "Button": {},
      "children": { "Title": { "TextLabel": { "text": "plain", "size": 20 } } }
    })");
  }
  static void TurnToPortrait() {
    Screen::SetDeviceSize(1080, 1920);
    world::Frames();
  }
  static void TurnToLandscape() {
    Screen::SetDeviceSize(1920, 1080);
    world::Frames();
  }
  Ref<SceneObject> canvas;
};

// A menu with two rows that change the template "row", a button, and a list of two toggles.
struct MenuTemplateTest : TemplateTest {
  MenuTemplateTest() {
    Templates::SetText("switch", R"({ "Toggle": {} })");
    Templates::SetText("menu", R"--({
      "rect": "fill", // a comment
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
      }
    })--");
    original = Templates::Make("menu", canvas);
  }
  // Replaces the original by a copy, and returns the copy's component.
  Ref<TestMenu> CopyAndDestroyOriginal() {
    const Ref<SceneObject> copy = original->Copy(canvas);
    // With the original gone, a reference of the copy that still pointed into it would be empty,
    // and the tests would notice.
    original->Destroy();
    return copy->Get<TestMenu>();
  }
  Ref<SceneObject> original;
};

TEST_F(MenuTemplateTest, ReusesAndChangesAnotherTemplate) {
  for (const char* row : {"Row1", "Row2"}) {
    const Ref<SceneObject> title = original->Child(row)->Child("Title");
    EXPECT_EQ(title->Get<TextLabel>()->Text(), "set");
    // "set" changes just the text and the size in landscape, so the portrait size still comes from
    // "row".
    EXPECT_EQ(title->Get<TextLabel>()->FontSize(), 20) << "not as in the template \"row\"";
    EXPECT_TRUE(title->Child("Mark")->Get<Toggle>());
  }
  EXPECT_EQ(RectOf(original->Child("Row1"))->Size(), Vector2(1080 / 2 - 16, 40));
}

TEST_F(MenuTemplateTest, CopiesReferToTheirOwnParts) {
  const Ref<TestMenu> menu = CopyAndDestroyOriginal();
  ASSERT_TRUE(menu->title);
  EXPECT_EQ(menu->title->object, menu->object->Child("Row2/Title").Get());
  EXPECT_EQ(menu->switches.size(), 2u);
  ASSERT_TRUE(menu->close);
  // Runs both calls of the button. They must go to the menu of the copy, or `opened` would stay
  // empty.
  menu->close->Press();
  EXPECT_EQ(menu->opened, "ab");
}

TEST_F(MenuTemplateTest, CopiesAdaptToTheShapeOfTheScreen) {
  const Ref<TestMenu> menu = CopyAndDestroyOriginal();
  TurnToLandscape();
  EXPECT_FALSE(menu->close->object->IsActive());
  EXPECT_EQ(menu->title->FontSize(), 30);
  TurnToPortrait();
  // The template gives a value of "active" for landscape only, so turning back must restore the
  // default.
  EXPECT_TRUE(menu->close->object->IsActive());
  EXPECT_EQ(menu->title->FontSize(), 20);
}

TEST_F(TemplateTest, RecordsAdaptToTheScreenFieldByField) {
  Templates::SetText("panel", R"({
    "rect": { "anchorMin": [0, 0], "anchorMax": [0, 0], "position": [10, 20], "size": [100, 50] },
    "rect@landscape": { "position": [30, 40], "size": [200, 60] }
  })");
  // A reference, so the checks below read the current values after each turn without fetching the
  // placement again.
  const Placement& place = RectOf(Templates::Make("panel", canvas))->Place();
  TurnToLandscape();
  EXPECT_EQ(place.position, Vector2(30, 40));
  EXPECT_EQ(place.size, Vector2(200, 60));
  // The landscape record doesn't mention the anchors, so they keep the values of the basic record.
  EXPECT_EQ(place.anchorMax, Vector2(0, 0));
  TurnToPortrait();
  EXPECT_EQ(place.position, Vector2(10, 20));
  EXPECT_EQ(place.size, Vector2(100, 50));
}

TEST_F(TemplateTest, ListsOfRecordsAreReadAndCopied) {
  Templates::SetText("shop", R"({
    "TestMenu": {
      "title": null,
      "close": null,
      "prices": [{ "name": "hood", "gold": 5 }, { "name": "wing", "label": "Wing/Title" }]
    },
    "children": { "Wing": { "use": "row" } }
  })");
  const Ref<SceneObject> shop = Templates::Make("shop")->Copy();
  const std::vector<Price>& prices = shop->Get<TestMenu>()->prices;
  // Must be an ASSERT, because the next lines would read beyond the end of a shorter list.
  ASSERT_EQ(prices.size(), 2u);
  EXPECT_EQ(prices[0].gold, 5);
  // The first record names no label, which leaves the reference empty and is no error.
  EXPECT_FALSE(prices[0].label);
  EXPECT_EQ(prices[1].name, "wing");
  // Compares with the "Wing" of the copy, so a label that still belonged to the original would
  // fail.
  EXPECT_EQ(prices[1].label->object->Parent(), shop->Child("Wing"));
}

// A screen without a file gets a template with a child for each of its references.
TEST_F(TemplateTest, MissingFilesGiveADraft) {
  const Ref<TestMenu> menu = SceneObject::AddToScene(Templates::Load("screens/TestMenu"))->Get<TestMenu>();
  EXPECT_TRUE(menu->close);
  EXPECT_TRUE(menu->title);
  // Even the optional reference gets a child in a draft.
  EXPECT_TRUE(menu->badge);
}

// ---- errors

struct TemplateErrorTest : TemplateTest {
  // Loads a template "faulty" with this text, and returns the errors that are reported.
  static std::string ErrorsOf(const std::string& text) {
    // Replaces the text of the previous call, so one test can try many texts under the same name.
    Templates::SetText("faulty", text);
    try {
      Templates::Load("faulty");
    } catch (const TemplateError& e) {
      return e.what();
    }
    // Nothing was thrown. An empty text matches none of the expected messages, so a missing error
    // fails the test.
    return "";
  }
};

TEST_F(TemplateErrorTest, NamesFileLineAndObject) {
  EXPECT_EQ(ErrorsOf(R"({
    "children": {
      "A": { "Image": { "color": "#12" } }
    }
  })"),
      "faulty.json:3: A: Image.color can't be \"#12\"");
}

TEST_F(TemplateErrorTest, NamesTheLineOfASyntaxError) {
  // The comma after 1 is allowed, so the error is the "]" in the second line, where an object is
  // still open. The wording after the line number is left open.
  EXPECT_THAT(ErrorsOf(R"({ "children": { "A": 1, }
    ] })"),
      testing::StartsWith("faulty.json:2: "));
}

TEST_F(TemplateErrorTest, SaysWhatIsWrong) {
  // Each text has a single mistake and a characteristic part of its message. Some use "row" from
  // the base fixture, and one uses "faulty", the name under which ErrorsOf registers it, so the
  // template contains itself.
  const struct {
    const char* text;
    const char* error;
  } cases[] = {
      {R"({ "Image": { "colour": 1 } })", R"(faulty: Image has no field "colour"; it has color)"},
      {R"({ "Image": { "color": 12 } })", R"(faulty: Image.color can't be "12")"},
      {R"({ "TestMenu": {} })", "TestMenu.title needs a child of that name"},
      {R"({ "TestMenu": { "title": null, "close": null, "prices": [{ "cash": 1 }] } })", R"(prices has no "cash")"},
      {R"({ "use": "row", "Button": { "onClick": "Fly" } })", R"(Button.onClick can't be "Fly")"},
      {R"({ "use": "row", "set": { "Tittle": {} } })", R"("set" needs exactly one "Tittle" below this object)"},
      {R"({ "use": "faulty" })", "contains itself"},
      {R"({ "rect": ["top", 0, 0, 9, 9], "rect@landscape": { "size": [1, 1] } })", "a record in one shape only"},
  };
  for (const auto& [text, error] : cases) EXPECT_THAT(ErrorsOf(text), testing::HasSubstr(error));
}
