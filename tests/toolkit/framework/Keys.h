#pragma once
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>
#include "engine/interface/Controls.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/KeyFocus.h"
#include "ui/home/Header.h"

// An interface that a test uses by keyboard. Records the names of the buttons that are pressed.
struct Keys : Interface {
  Keys() { UI::Header::Instance()->object->SetActive(false); }

  // ---- elements for Show, each followed by ", ". Positions are in units: of buttons from the middle of the screen, of rows from the
  // top of their list. more: further properties, as JSON.
  static std::string Element(const std::string& name, const std::string& properties) {
    return "\"" + name + "\": { " + properties + " }, ";
  }
  static std::string YellowButton(const std::string& name, int x, int y, const std::string& more = "") {
    return ButtonWith("widgets/button", name, Place("center", x, y, 104), more);
  }
  static std::string QuietButton(const std::string& name, int x, int y, const std::string& more = "") {
    return ButtonWith("widgets/button-quiet", name, Place("center", x, y, 104), more);
  }
  static std::string ListRow(const std::string& name, int y) {
    return ButtonWith("widgets/button-quiet", name, Place("top", 0, y, 90), "");
  }
  // A list in the middle of the screen, which shows 320 units of its content. The content is named "All".
  static std::string List(int contentHeight, const std::string& rows) {
    const std::string content =
        Element("All", R"("rect": ["top", 0, 0, 500, )" + std::to_string(contentHeight) + R"(], "children": { )" + rows + " }");
    return Element("List",
        R"("rect": ["center", 0, 0, 500, 320], "Mask": { "showGraphic": false }, "Image": {}, "ScrollView": { "content": "All" },
        "children": { )" +
            content + "}");
  }
  static std::string Cover(const std::string& name) { return Element(name, R"("rect": "fill", "Image": {})"); }

  // ---- using them
  engine::Ref<engine::SceneObject> Show(const std::string& elements) {
    using namespace engine;
    Templates::SetText("test/Choice", R"({ "rect": "fill", "children": {)" + elements + "} }");
    const Ref<SceneObject> choice = Templates::Make("test/Choice", screens->Canvas()->object);
    for (const auto& button : choice->All<Button>(Scope::Descendants, Inactive::Include))
      subscriptions.push_back(button->onClick.Add([this, name = button->object->name] { pressed += name; }));
    world::Play(.3);
    return choice;
  }
  // Presses the keys one after another, and returns the names of the buttons that react.
  std::string PressedBy(std::initializer_list<engine::Key> keys) {
    for (const engine::Key key : keys) {
      engine::Input::KeyDown(key);
      engine::Input::KeyUp(key);
      world::Play(.5);
    }
    return std::exchange(pressed, "");
  }
  void Press(std::initializer_list<engine::Key> keys) { PressedBy(keys); }
  static engine::Ref<engine::SceneObject> Frame() { return engine::SceneObject::FindInScenes<KeyFocus>()->object->Child("Frame"); }

  std::string pressed;
  std::vector<engine::Subscription> subscriptions;

 private:
  static std::string Place(const std::string& anchor, int x, int y, int height) {
    return "\"" + anchor + "\", " + std::to_string(x) + ", " + std::to_string(y) + ", 400, " + std::to_string(height);
  }
  static std::string ButtonWith(
      const std::string& widget, const std::string& name, const std::string& place, const std::string& more) {
    return Element(name, R"("use": ")" + widget + R"(", "rect": [)" + place + "]" + (more.empty() ? "" : ", " + more));
  }
};
