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

// Gives up after some seconds, so that the test can report what is missing.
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

static std::set<std::string> recordedSounds;  // ids

void ForgetSounds() { recordedSounds.clear(); }

void RecordSounds(const std::function<bool(const std::string& id)>& isRelevant) {
  const std::string& ignored = Data_Audio::sounds().UIGameSlowMotionLoop()->id;  // plays for as long as the race is paused
  for (const auto sound : Data_Audio::sounds()) {
    const bool isMenuSound = sound->id.starts_with("UI") && sound->id != ignored;
    if (isMenuSound && sound->IsPlaying() && isRelevant(sound->id)) recordedSounds.insert(sound->id);
  }
}

void Listen(int seconds) {
  constexpr int framesPerSecond = 20;
  for (int frame = 0; frame < seconds * framesPerSecond; ++frame) {
    WaitForServer();
    world::Frames(1, 1. / framesPerSecond);
    RecordSounds([](auto&) { return true; });
  }
}

// ---- texts and pictures, without what differs each time

// Returns the text in quotes and in one line, without running times: "12H 19M" becomes "*H *M".
static std::string Describe(const TextLabel& label) {
  if (label.Text().empty()) return "";
  static const std::regex time("[0-9]+((</b>)?[DHMS]\\b)");
  static const std::regex lineFeed("\n");
  const std::string withoutTimes = std::regex_replace(label.Text(), time, "*$1");
  return '"' + std::regex_replace(withoutTimes, lineFeed, " / ") + '"';
}

// Returns the name of the sprite, or "" for a plain shape.
static std::string Describe(const Image& image) { return image.Sprite().starts_with("shape/") ? "" : image.Sprite(); }

// Returns the name of the picture. The names of pictures from the server lose its address, since it has another port each time:
// "http://127.0.0.1:12345/league.png" gives "league.png".
static std::string Describe(const RawImage& picture) {
  if (!picture.GetTexture()) return "";
  const std::string name = PictureName(picture);
  if (name.empty()) return "picture";  // usually the picture of a car
  if (!name.starts_with("http")) return name;
  const size_t startOfHost = name.find("://") + 3;
  const size_t endOfHost = name.find('/', startOfHost);
  return name.substr(endOfHost + 1);
}

static std::string DescribeContent(const Graphic& graphic) {
  if (const auto* label = dynamic_cast<const TextLabel*>(&graphic)) return Describe(*label);
  if (const auto* image = dynamic_cast<const Image*>(&graphic)) return Describe(*image);
  if (const auto* picture = dynamic_cast<const RawImage*>(&graphic)) return Describe(*picture);
  return "";
}

// ---- the description

// Calls the callback for each visible graphic. While a popup is open, only the graphics of the topmost popup are included. In a
// paused race, only those of the pause menu are included, since the race behind it always looks different.
template <class F> static void ForEachRelevant(const F& callback) {
  const auto pause = SceneObject::FindInScenes<UI::PauseScreenModule>();
  if (pause && pause->IsVisible()) ForEachVisible(RectOf(*pause->object), callback);
  else if (UIPopupManager::IsAnyPopupOpen()) ForEachVisible(RectOf(*UIPopupManager::Instance()->CurrentPopup()->object), callback);
  else ForEachVisible(callback);
}

// Returns the first column of a line. Pixels count from the bottom left.
static std::string PositionColumn(Vector2 pixel) {
  const Vector2 percent = pixel / Vector2(Screen::Width(), Screen::Height()) * 100.f;
  char column[positionWidth + 1];
  std::snprintf(column, sizeof column, "%3.0f %3.0f  ", percent.x, 100 - percent.y);
  return column;
}

Lines DescribePlace() {
  Lines lines;
  ForEachRelevant([&](Graphic& graphic, const Box& visibleBox) {
    const std::string content = DescribeContent(graphic);
    if (content.empty()) return;
    const char* const color = ColorSuffix(graphic.GetColor() * graphic.Multiplier());
    lines.push_back(PositionColumn(visibleBox.Center()) + content + color);
  });
  std::string soundColumn = "heard";
  soundColumn.resize(positionWidth, ' ');
  for (const std::string& sound : recordedSounds) lines.push_back(soundColumn + sound);
  return lines;
}

std::string FindCoveredButtons() {
  std::string covered;
  ForEachRelevant([&](Graphic& graphic, const Box& visibleBox) {
    const Ref<SceneObject> button = graphic.object;
    if (!button->Get<Selectable>()) return;
    const Ref<SceneObject> touched = PointerDispatcher::ObjectAt(visibleBox.Center());
    const Ref<Selectable> pressed = touched ? touched->Get<Selectable>(Scope::Ancestors) : nullptr;
    if (!pressed || pressed->object == button) return;
    const bool isNeighbor = pressed->object->Parent() == button->Parent();
    if (isNeighbor) covered += pressed->object->name + " covers " + button->name + "\n";
  });
  return covered;
}

}  // namespace places
