// What a player sees and hears at a place of the game, as lines of text.
#pragma once
#include <regex>
#include <set>
#include <string>
#include <vector>
#include "engine/interface/Controls.h"
#include "engine/interface/Pointer.h"
#include "engine/net/HttpRequest.h"
#include "game/data/sheets/audio/sounds.h"
#include "tests/VisibleGraphics.h"
#include "tests/World.h"
#include "toolkit/framework/UIPopupManager.h"
#include "ui/hud/PauseScreenModule.h"

namespace places {

using namespace engine;
using Lines = std::vector<std::string>;

inline std::set<std::string> heard;  // menu sounds since the last press

// Adds the menu sounds that are playing to `heard`. isRelevant: selects them by their id
template <class F> void RecordSounds(const F& isRelevant) {
  const std::string& ignored = Data_Audio::sounds().UIGameSlowMotionLoop()->id;  // plays for as long as the race is paused
  for (const auto sound : Data_Audio::sounds())
    if (sound->id.starts_with("UI") && sound->id != ignored && sound->IsPlaying() && isRelevant(sound->id)) heard.insert(sound->id);
}

// Waits for the server while the game's clock stands still. Otherwise more game time would pass on a busy machine, which changes
// what cases contain.
inline void WaitForServer() {
  constexpr int timeout = 5000;  // ms
  for (int waited = 0; HttpRequest::IsAnyRunning() && waited < timeout; ++waited) {
    HttpRequest::Poll();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}
template <class F> bool AwaitWithServer(F condition, double seconds = 20) {
  const auto isTrue = [&] {
    WaitForServer();
    return condition();
  };
  return world::Await(isTrue, seconds);
}

inline void Listen(int frames) {
  while (frames-- > 0) {
    WaitForServer();
    world::Frames(1, .05);
    RecordSounds([](auto&) { return true; });
  }
}

// Returns the text in one line and without running times: "12H 19M" becomes "*H *M".
inline std::string WithoutTimes(const std::string& text) {
  static const std::regex time("[0-9]+((</b>)?[DHMS]\\b)"), end("\n");
  return std::regex_replace(std::regex_replace(text, time, "*$1"), end, " / ");
}

// Returns the text or the name of the picture, without what differs each time, such as running times and the server's address. Returns
// "" for a plain shape.
inline std::string TextOf(Graphic& graphic) {
  if (auto* label = dynamic_cast<TextLabel*>(&graphic)) return label->Text().empty() ? "" : '"' + WithoutTimes(label->Text()) + '"';
  if (auto* image = dynamic_cast<Image*>(&graphic)) return image->Sprite().starts_with("shape/") ? "" : image->Sprite();
  auto* picture = dynamic_cast<RawImage*>(&graphic);
  if (!picture || !picture->GetTexture()) return "";
  const std::string& name = picture->GetTexture()->name;
  if (name.empty()) return "picture";                                           // usually the picture of a car
  return name.starts_with("http") ? name.substr(name.find('/', 8) + 1) : name;  // the server has another port each time
}

// Calls back with each visible graphic. While a popup is open, these are only the graphics of the topmost one. In a paused race, they are
// only those of its menu, since the race behind it is never the same.
template <class F> void ForEachRelevant(const F& callback) {
  const Box screen{{0, 0}, {float(Screen::Width()), float(Screen::Height())}};
  const auto pause = SceneObject::FindInScenes<UI::PauseScreenModule>();
  if (pause && pause->IsVisible()) ForEachVisible(RectOf(*pause->object), screen, callback);
  else if (UIPopupManager::IsAnyPopupOpen())
    ForEachVisible(RectOf(*UIPopupManager::Instance()->CurrentPopup()->object), screen, callback);
  else ForEachVisible(callback);
}

inline constexpr size_t positionWidth = 9;  // characters at the beginning of each line

inline Lines DescribePlace() {
  Lines lines;
  const Vector2 screen(Screen::Width(), Screen::Height());
  ForEachRelevant([&](Graphic& graphic, const Box& visibleBox) {
    const std::string content = TextOf(graphic);
    if (content.empty()) return;
    const Vector2 percent = visibleBox.Center() / screen * 100.f;
    char position[positionWidth + 1];
    std::snprintf(position, sizeof position, "%3.0f %3.0f  ", percent.x, 100 - percent.y);
    lines.push_back(position + content + Tint(graphic.GetColor() * graphic.Multiplier()));
  });
  for (auto& sound : heard) lines.push_back("heard    " + sound);
  return lines;
}

// Reports buttons whose middle is covered by a neighbour, which a player would press instead.
inline std::string FindCoveredButtons() {
  std::string covered;
  ForEachRelevant([&](Graphic& graphic, const Box& visibleBox) {
    if (!graphic.object->Get<Selectable>()) return;
    const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(visibleBox.Center());
    const Ref<Selectable> pressed = touched ? touched->Get<Selectable>(Scope::Ancestors) : nullptr;
    if (pressed && pressed->object != graphic.object && pressed->object->Parent() == graphic.object->Parent())
      covered += pressed->object->name + " covers " + graphic.object->name + "\n";
  });
  return covered;
}

}  // namespace places
