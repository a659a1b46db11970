// The whole game: whoever turns the device, or resizes the window, sees what they would see had they opened it so.
#include "engine/interface/Canvas.h"
#include "engine/interface/Pointer.h"
#include "game/boot/Splash.h"
#include "game/profile/UserTutorialData.h"
#include "tests/toolkit/framework/Interface.h"
#include "ui/home/Header.h"
#include "ui/home/HomeScreen.h"
#include "ui/home/MainNav.h"

using namespace engine;

namespace {

// The middles of what is seen, by what it is and says.
using Sight = std::map<std::string, std::vector<Vector2>>;

void Add(RectTransform& rect, const std::string& path, Box clip, Sight& all) {
  const auto& parts = rect.parts;
  if ((parts.canvas && !parts.canvas->IsEnabled()) || (parts.group && parts.group->IsEnabled() && parts.group->Alpha() < .1f))
    return;
  const Affine to = rect.ToScreen();
  const Box box = Box{to(rect.Rect().min), to(rect.Rect().min)}.Around({to(rect.Rect().max), to(rect.Rect().max)});
  const Vector2 shown = box.Common(clip).Size();
  const bool isInside = shown.x > 8 && shown.y > 8;
  if (parts.graphic && parts.graphic->IsEnabled() && parts.graphic->Alpha() > .1f && isInside) {
    const auto* label = dynamic_cast<TextLabel*>(parts.graphic);
    std::string says = label ? label->Text() : "";
    std::erase_if(says, [](char c) { return c >= '0' && c <= '9'; });  // they may run
    const bool isSheen = rect.object->name.ends_with("Glow");          // which passes now and then
    if (!isSheen && (!label || !says.empty())) all[path + " " + says].push_back(box.Center());
  }
  if (parts.mask && parts.mask->IsEnabled()) {
    if (!isInside) return;
    clip = box.Common(clip);
  }
  for (auto& child : rect.object->Children())
    if (auto* next = child->IsSwitchedOn() ? dynamic_cast<RectTransform*>(child->Transform().Get()) : nullptr)
      Add(*next, path + "/" + child->name, clip, all);
}
// What moves has no place: arrows nod.
Sight Look() {
  Sight first, then;
  for (Sight* now : {&first, &then}) {
    world::Play(.3);
    for (Canvas* canvas : Canvas::Layers())
      if (canvas->IsRoot()) Add(canvas->rect, "", {{0, 0}, canvas->Pixels()}, *now);
  }
  for (auto& [what, places] : first)
    if (then[what] != places) then[what].clear();
  for (auto& [what, places] : then)
    if (!first.contains(what)) places.clear();
  return then;
}

// What is in one of them and at no such place in the other.
std::string Missing(const Sight& from, const Sight& in) {
  constexpr float hair = 9;  // pixels
  std::string all;
  for (auto& [what, places] : from)
    for (const Vector2& place : places) {
      const auto there = in.find(what);
      if (there != in.end() && there->second.empty()) continue;
      if (there == in.end() || std::ranges::none_of(there->second, [&](Vector2 at) { return Distance(at, place) < hair; }))
        all += what + " at " + std::to_string(int(place.x)) + ", " + std::to_string(int(place.y)) + "\n";
    }
  return all;
}

struct Turned : testing::Test {
  Turned() {
    Screen::SetSize(1080, 1920);
    Storage::User().TutorialData().AknowledgeLandscape();  // or the start waits for it
    Scenes::Load("Splash");
    EXPECT_TRUE(world::Await([] {
      return UIScreenManager::CurrentScreen() != UIScreenType::None && !UIScreenManager::Transitioning() &&
          !Splash::IsInstantiated();
    }));
    bool isIn = false;
    Storage::User().LoginGuest(delegateLoaded(this, [&](Row<DServerCall>, int) { isIn = true; }), 30, true);
    EXPECT_TRUE(world::Await([&] { return isIn; }));
    Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
    UIScreenManager::SwitchScreen(UIScreenType::Home, true, true);
    world::Play(5);
    Press("BtnNext");  // the name is right
  }
  static void Press(const std::string& name) {
    for (const Ref<RectTransform>& rect : SceneObject::AllInScenes<RectTransform>())
      if (rect->object->name == name && PointerDispatcher::Reaches(*rect->object)) {
        Input::TouchDown(0, PointerDispatcher::MiddleOf(*rect->object));
        world::Frames(3);
        Input::TouchUp(0);
        return world::Play(4);
      }
    ADD_FAILURE() << "There is no " << name;
  }
  world::Logged logged;
};

}  // namespace

TEST_F(Turned, ScreensLookAsIfTheyHadBeenOpenedSo) {
  const std::vector<std::string> ways[] = {{"Race"}, {"Garage"}, {"Store"}, {"Events"}, {"Race", "NewsButton", "Item(Clone)"},
      {"Race", "SettingsButton"}, {"Race", "TierButton"}, {"Race", "LeaderboardButton"}, {"Race", "RaceButton"}};
  const Vector2 sizes[] = {{1080, 1920}, {1920, 1080}, {1080, 1200}};  // each is changed to the next one
  for (auto& way : ways) {
    Sight opened[std::size(sizes)], changed[std::size(sizes)];
    for (size_t i = 0; i < std::size(sizes); ++i) {
      const size_t next = (i + 1) % std::size(sizes);
      Screen::SetSize(int(sizes[i].x), int(sizes[i].y));
      world::Play(1);
      for (auto& name : way) Press(name);
      opened[i] = Look();
      Screen::SetSize(int(sizes[next].x), int(sizes[next].y));
      world::Play(2);
      changed[next] = Look();
      UIPopupManager::CloseAllActivePopups();
      world::Play(1);
    }
    for (size_t i = 0; i < std::size(sizes); ++i) {
      EXPECT_EQ(Missing(opened[i], changed[i]), "") << way.back() << " " << sizes[i].x << " x " << sizes[i].y;
      EXPECT_EQ(Missing(changed[i], opened[i]), "") << way.back() << " " << sizes[i].x << " x " << sizes[i].y;
    }
  }
}

TEST_F(Turned, TabsTakeTheNewShapeAlsoWhileAnotherOneIsSeen) {
  for (const char* tab : {"Race", "Garage", "Store"}) {
    Sight ways[2];
    for (const bool isSeen : {false, true}) {
      Screen::SetSize(1080, 1920);
      Press(tab);
      if (!isSeen) Press("Crews");
      Screen::SetSize(1920, 1080);
      world::Play(1);
      if (!isSeen) Press(tab);
      ways[isSeen] = Look();
    }
    EXPECT_EQ(Missing(ways[1], ways[0]), "") << tab;
    EXPECT_EQ(Missing(ways[0], ways[1]), "") << tab;
  }
}

TEST_F(Turned, TabsTakeTheNewShapeAlsoWhileTheSearchForRivalsHidesThem) {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  home->SetBottomNavbarVisible(false);
  Screen::SetSize(1920, 1080);
  world::Play(1);
  home->SetBottomNavbarVisible(true);
  world::Play(1);
  EXPECT_TRUE(home->mainNav->object->Nearest("Landscape")->IsActive());
  EXPECT_FALSE(home->mainNav->object->Nearest("Portrait")->IsSwitchedOn());
}

TEST_F(Turned, TheBarAboveIsWholeForWhoTurnsTheDeviceAsTheEventsSlideAway) {
  const Ref<HomeScreen> home = UIScreenManager::GetCurrentScreenInstance<HomeScreen>();
  home->SelectTab(MainNavModules::Events);
  world::Play(1);
  home->SelectTab(MainNavModules::Race);
  world::Frames(3);
  Screen::SetSize(1920, 1080);
  world::Play(1);
  EXPECT_TRUE(UI::Header::Instance()->object->Nearest("Power")->IsSwitchedOn());
}

TEST_F(Turned, AMessageLooksAsIfItHadBeenOpenedSo) {
  Sight ways[2];
  for (const bool isTurned : {false, true}) {
    Screen::SetSize(isTurned ? 1080 : 1920, isTurned ? 1920 : 1080);
    world::Play(1);
    UIPopupManager::Open(UIPopupType::CaseSlotsFull, {}, {});
    world::Play(1);
    Screen::SetSize(1920, 1080);
    world::Play(1);
    ways[isTurned] = Look();
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
  EXPECT_EQ(Missing(ways[0], ways[1]), "");
}
