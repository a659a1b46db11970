#include "tests/places/PlaceDescription.h"
#include <chrono>
#include <regex>
#include <set>
#include <thread>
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

// ---- waiting

static void WaitForServer() {
  const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(5);
  while (HttpRequest::IsAnyRunning() && std::chrono::steady_clock::now() < deadline) {
    HttpRequest::Poll();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

bool AwaitWithServer(const std::function<bool()>& condition, double seconds) {
  const auto isTrue = [&] {
    WaitForServer();  // first, since most conditions depend on the server's answers
    return condition();
  };
  return world::Await(isTrue, seconds);
}

// ---- sounds

static std::set<std::string> heard;

void ForgetSounds() { heard.clear(); }

void RecordSounds(const std::function<bool(const std::string& id)>& isRelevant) {
  const std::string& ignored = Data_Audio::sounds().UIGameSlowMotionLoop()->id;  // plays for as long as the race is paused
  for (const auto sound : Data_Audio::sounds())
    if (sound->id.starts_with("UI") && sound->id != ignored && sound->IsPlaying() && isRelevant(sound->id)) heard.insert(sound->id);
}

void Listen(int frames) {
  for (int i = 0; i < frames; ++i) {
    WaitForServer();
    world::Frames(1, .05);
    RecordSounds([](auto&) { return true; });
  }
}

// ---- the description

// Returns the text in one line and without running times: "12H 19M" becomes "*H *M".
static std::string WithoutTimes(const std::string& text) {
  static const std::regex time("[0-9]+((</b>)?[DHMS]\\b)"), lineFeed("\n");
  return std::regex_replace(std::regex_replace(text, time, "*$1"), lineFeed, " / ");
}

// Returns the text or the name of the picture, without what differs each time, such as running times and the server's address.
// Returns "" for a plain shape.
static std::string TextOf(Graphic& graphic) {
  if (auto* label = dynamic_cast<TextLabel*>(&graphic)) return label->Text().empty() ? "" : '"' + WithoutTimes(label->Text()) + '"';
  if (auto* image = dynamic_cast<Image*>(&graphic)) return image->Sprite().starts_with("shape/") ? "" : image->Sprite();
  auto* picture = dynamic_cast<RawImage*>(&graphic);
  if (!picture || !picture->GetTexture()) return "";
  const std::string name = PictureName(graphic);
  if (name.empty()) return "picture";  // usually the picture of a car
  // The server has another port each time: "http://127.0.0.1:12345/league.png" gives "league.png".
  const size_t startOfHost = name.find("://") + 3;
  return name.starts_with("http") ? name.substr(name.find('/', startOfHost) + 1) : name;
}

// Calls the callback for each visible graphic. While a popup is open, only the graphics of the topmost popup are included. In a
// paused race, only those of the pause menu are included, since the race behind it always looks different.
template <class F> static void ForEachRelevant(const F& callback) {
  const auto pause = SceneObject::FindInScenes<UI::PauseScreenModule>();
  if (pause && pause->IsVisible()) ForEachVisible(RectOf(*pause->object), callback);
  else if (UIPopupManager::IsAnyPopupOpen()) ForEachVisible(RectOf(*UIPopupManager::Instance()->CurrentPopup()->object), callback);
  else ForEachVisible(callback);
}

Lines DescribePlace() {
  Lines lines;
  const Vector2 screen(Screen::Width(), Screen::Height());
  ForEachRelevant([&](Graphic& graphic, const Box& visibleBox) {
    const std::string content = TextOf(graphic);
    if (content.empty()) return;
    const Vector2 percent = visibleBox.Center() / screen * 100.f;
    char position[positionWidth + 1];
    std::snprintf(position, sizeof position, "%3.0f %3.0f  ", percent.x, 100 - percent.y);  // positionWidth characters
    lines.push_back(position + content + ColorSuffix(graphic.GetColor() * graphic.Multiplier()));
  });
  std::string prefix = "heard";
  prefix.resize(positionWidth, ' ');
  for (auto& sound : heard) lines.push_back(prefix + sound);
  return lines;
}

std::string FindCoveredButtons() {
  std::string covered;
  ForEachRelevant([&](Graphic& graphic, const Box& visibleBox) {
    if (!graphic.object->Get<Selectable>()) return;
    const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(visibleBox.Center());
    const Ref<Selectable> pressed = touched ? touched->Get<Selectable>(Scope::Ancestors) : nullptr;
    const bool isNeighbor = pressed && pressed->object != graphic.object && pressed->object->Parent() == graphic.object->Parent();
    if (isNeighbor) covered += pressed->object->name + " covers " + graphic.object->name + "\n";
  });
  return covered;
}

}  // namespace places
