#pragma once
#include <initializer_list>
#include <string>
#include <utility>
#include <vector>
#include "engine/interface/Controls.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/framework/KeyFocus.h"
#include "ui/home/Header.h"

// An interface that a test uses by keyboard: arrow keys move a frame from one control to the next, and Return presses the framed
// one, see KeyFocus.h. Records the names of the buttons that are pressed.
struct Keys : Interface {
  std::string pressed;  // names, separated by blanks
  std::vector<engine::Subscription> subscriptions;

  Keys() { UI::Header::Instance()->object->SetActive(false); }  // the header's buttons could take the frame

  // ---- elements for Show, as JSON. Each ends with a comma, also the last one, which templates allow. Positions are in units.
  static std::string Element(const std::string& name, const std::string& properties) {
    return "\"" + name + "\": { " + properties + " }, ";
  }
  // x, y: from the middle of the screen to the right and up. more: further properties of the button
  static std::string YellowButton(const std::string& name, int x, int y, const std::string& more = "") {
    return Element(name, R"("use": "widgets/button", )" + Rect("center", x, y, 400, 104) + more);
  }
  static std::string QuietButton(const std::string& name, int x, int y, const std::string& more = "") {
    return Element(name, R"("use": "widgets/button-quiet", )" + Rect("center", x, y, 400, 104) + more);
  }
  // A picture that covers everything that was added before it.
  static std::string Cover(const std::string& name) { return Element(name, R"("rect": "fill", "Image": {})"); }

  // A list in the middle of the screen, which shows 320 units of its content. The content is named "All".
  static std::string List(int contentHeight, const std::string& rows) {
    const std::string content = Element("All", Rect("top", 0, 0, 500, contentHeight) + R"("children": { )" + rows + " }");
    const std::string components = R"("Mask": { "showGraphic": false }, "Image": {}, "ScrollView": { "content": "All" }, )";
    return Element("List", Rect("center", 0, 0, 500, 320) + components + R"("children": { )" + content + "}");
  }
  // A button in a list. y: from the top of the content; negative below it
  static std::string ListRow(const std::string& name, int y) {
    return Element(name, R"("use": "widgets/button-quiet", )" + Rect("top", 0, y, 400, 90));
  }

  // Puts the elements on the screen, and returns their common parent.
  engine::Ref<engine::SceneObject> Show(const std::string& elements) {
    using namespace engine;
    Templates::SetText("test/Choice", R"({ "rect": "fill", "children": {)" + elements + "} }");
    const Ref<SceneObject> choice = Templates::Make("test/Choice", screens->Canvas()->object);
    for (const auto& button : choice->All<Button>(Scope::Descendants, Inactive::Include))
      subscriptions.push_back(button->onClick.Add([this, name = button->object->name] { Record(name); }));
    world::Play(.3);
    return choice;
  }
  void Record(const std::string& name) { pressed += (pressed.empty() ? "" : " ") + name; }

  // ---- keys
  // Presses the keys one after another, and returns the names of the buttons that react.
  std::string PressedBy(std::initializer_list<engine::Key> keys) {
    for (const engine::Key key : keys) {
      engine::Input::KeyDown(key);
      engine::Input::KeyUp(key);
      world::Play(.5);
    }
    return std::exchange(pressed, "");
  }
  void Press(std::initializer_list<engine::Key> keys) { PressedBy(keys); }  // ignores which buttons react
  void Press(engine::Key key, int times) {
    for (int i = 0; i < times; ++i) Press({key});
  }

  // ---- the frame
  void ShowFrame() { Press({engine::Key::Down}); }  // the first arrow key only shows the frame
  static engine::Ref<KeyFocus> Focus() { return engine::SceneObject::FindInScenes<KeyFocus>(); }
  static engine::Ref<engine::SceneObject> Frame() { return Focus()->object->Child("Frame"); }
  static std::string FramedControl() { return Focus()->Chosen() ? Focus()->Chosen()->name : ""; }

 private:
  static std::string Rect(const std::string& anchor, int x, int y, int width, int height) {
    std::string rect = "\"rect\": [\"" + anchor + "\"";
    for (const int number : {x, y, width, height}) rect += ", " + std::to_string(number);
    return rect + "], ";
  }
};
