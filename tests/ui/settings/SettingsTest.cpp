// The settings popup.
#include "engine/interface/Pointer.h"
#include "engine/sound/AudioMixer.h"
#include "game/audio/AudioManager.h"
#include "game/boot/DQuality.h"
#include "game/boot/DeviceConfigurator.h"
#include "game/boot/Main.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/common/Achievements.h"
#include "game/data/sheets/common/CurrencyRewards.h"
#include "game/data/sheets/common/ExternalLinks.h"
#include "game/data/sheets/ui/Copy.h"
#include "game/data/sheets/ui/Copy/Settings.h"
#include "game/data/sheets/ui/CreditsCopy.h"
#include "game/data/sheets/ui/LegalCopy.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserSettingsData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/services/DAchievements.h"
#include "tests/RecordingCentre.h"
#include "tests/RefusingServer.h"
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/ListSelector.h"
#include "ui/settings/SettingsPopup.h"

using namespace engine;
using UI::Popups::SettingsPopup;

// Every test starts with the popup already open, because the constructor shows it and plays a
// second. A test that needs an account, the audio manager or Main creates it afterwards, so the
// popup has to cope with their arrival while it is open.
struct SettingsTest : Interface {
  SettingsTest() {
    popup = SettingsPopup::ShowSettingsPopup({});
    world::Play(1);
  }
  // Finds the widget by its path, so Control<Slider>("Quality") looks up "Quality/Control". The
  // result of the search is used unchecked, so the row has to exist in the popup.
  template <class T> Ref<T> Control(const std::string& row) { return popup->object->FindDescendant(row + "/Control")->Get<T>(); }
  // Also serves for hidden parts: the search has to find them while they are inactive, since the
  // tests expect false for some.
  bool Shows(const std::string& part) { return popup->object->FindDescendant(part)->IsActive(); }
  // Replaces the popup by a new one, whose controls have to be filled from the stored settings
  // instead of keeping what the test put into them. A control fetched before this call belongs to
  // the old popup.
  void Reopen() {
    popup->ClosePopup();
    world::Play(1);
    popup = SettingsPopup::ShowSettingsPopup({});
    world::Play(1);
  }
  // Turns false once the popup has been closed and is gone, which the test of the back key relies
  // on.
  Ref<SettingsPopup> popup;
};

TEST_F(SettingsTest, OpeningChangesNothing) {
  // Read after the fixture has opened the popup once. The comparison therefore shows whether
  // filling the controls a second time writes a different preset back.
  const std::string quality = UserSettingsData::Quality()->id;
  Reopen();
  EXPECT_EQ(UserSettingsData::Quality()->id, quality);
}

TEST_F(SettingsTest, QualityAndResolutionMakeUpAPreset) {
  Control<Slider>("Quality")->SetValue(3);
  // The two sliders share one setting: Quality at 3 supplies "Ultra" and Resolution at 0 supplies
  // "50p", so moving the second one must keep the part chosen by the first.
  Control<Slider>("Resolution")->SetValue(0);
  EXPECT_EQ(UserSettingsData::Quality()->id, "Ultra_50p");
  EXPECT_EQ(TextOf(popup->object, "Resolution/Label"), "Resolution (50%)");
}

TEST_F(SettingsTest, UnitsAreMetricUnlessTheSwitchIsOn) {
  for (const bool usesImperialUnits : {false, true}) {
    Control<Toggle>("Units")->SetValue(usesImperialUnits);
    // The setting is the opposite of the switch, so the two values have to differ: with the switch
    // off (false), MetricUnits() is true.
    EXPECT_NE(UserSettingsData::MetricUnits(), usesImperialUnits);
  }
}

TEST_F(SettingsTest, VolumesChangeAtOnce) {
  // Has to come first, because the next line takes the mixer from a component of the manager.
  KovraAudio::AudioManager::Initialize();
  const AudioMixer& mixer = *KovraAudio::AudioManager::GetAudioComponent<AudioGroup>("KovraAudioMiddlewareManager_SFX")->mixer;
  for (auto& [slider, bus] : {std::pair("Music", AudioBus::Music), {"Effects", AudioBus::World}}) {
    // The gain is read anew for each bus and compared only with its earlier value, so the test
    // doesn't depend on how a slider's position is converted into a gain. It does need a starting
    // volume above a quarter.
    const float before = mixer.Gain(bus);
    Control<Slider>(slider)->SetValue(.25f);
    EXPECT_LT(mixer.Gain(bus), before) << slider;
  }
  EXPECT_EQ(UserSettingsData::MusicVolume(), .25f);
}

TEST_F(SettingsTest, TheOrientationChangesAtOnce) {
  Control<ListSelector>("Orientation")->SetIndex(2);
  // Nothing is played or awaited in between, so the change has to happen within SetIndex().
  EXPECT_EQ(engine::Screen::Orientation(), ScreenOrientation::LandscapeRight);
}

TEST_F(SettingsTest, LowQualitySwitchesBatterySavingOn) {
  world::Make<DeviceConfigurator>();
  // Saving comes first, so that the second round shows the switch going off again: Quality at 0
  // expects it on, Quality at 2 expects it off. The test doesn't touch the battery switch itself.
  for (const bool saves : {true, false}) {
    Control<Slider>("Quality")->SetValue(saves ? 0 : 2);
    EXPECT_EQ(Control<Toggle>("Battery")->Value(), saves);
  }
}

TEST_F(SettingsTest, OtherControlsDependOnTheSteering) {
  constexpr int drag = 0, tap = 1;  // entries of the selector for steering
  constexpr int doubleTap = 1;      // entry of the selector for the boost
  // Players steer by tapping until they choose otherwise.
  EXPECT_FALSE(Shows("Boost"));
  EXPECT_FALSE(Shows("FlipDrag"));
  EXPECT_TRUE(Shows("FlipTap"));
  // Dragging has to be chosen before the boost is set below, because the boost row is hidden while
  // the player steers by tapping.
  Control<ListSelector>("Steering")->SetIndex(drag);
  EXPECT_TRUE(Shows("Boost"));
  EXPECT_TRUE(Shows("FlipDrag"));
  EXPECT_FALSE(Shows("FlipTap"));
  // Picks the entry that tapping doesn't offer, so that the return to tapping has something to
  // reset.
  Control<ListSelector>("Boost")->SetIndex(doubleTap);
  EXPECT_EQ(UserSettingsData::BoostControls(), UserSettingsData::Boost::DoubleTap);
  Control<ListSelector>("Steering")->SetIndex(tap);
  EXPECT_EQ(UserSettingsData::BoostControls(), UserSettingsData::Boost::SwipeUp);  // the only one for this steering
}

TEST_F(SettingsTest, EachSwitchChangesOnlyItsOwnSetting) {
  KovraAudio::AudioManager::Initialize();
  using Data = UserSettingsData;
  // Reads all five settings afresh at each call. The names are those of the rows in the popup, so
  // one list serves both to find a switch and to check its setting.
  const auto switches = [] {
    return std::vector<std::pair<std::string, bool>>{{"FlipTap", Data::TapSteeringFlippedControls()},
        {"FlipDrag", Data::DragSteeringFlippedControls()}, {"Indicator", Data::SteeringIndicator()},
        {"Minimap", Data::MinimapPositionInverted()}, {"Battery", Data::BatterySavingMode()}};
  };
  for (size_t i = 0; i < switches().size(); ++i) {
    // Copies the current state and flips one entry. Comparing whole lists then catches a wrong
    // switch as well as a missing change: for i = 0 only FlipTap may differ, and the other four
    // must be as before. Changes from earlier rounds stay, since each round takes a new copy.
    auto expected = switches();
    expected[i].second = !expected[i].second;
    auto& sounds = Data_Audio::sounds();
    const Row<DAudio> click = expected[i].second ? sounds.UISettingsToggleOn() : sounds.UISettingsToggleOff();
    // Silences a click left over from an earlier switch, which would otherwise satisfy the check
    // of IsPlaying() below.
    click->Stop();
    // Sets the value on the widget directly, so this also works for FlipDrag, whose row is hidden
    // while the player steers by tapping.
    Control<Toggle>(expected[i].first)->SetValue(expected[i].second);
    EXPECT_EQ(switches(), expected) << expected[i].first;
    EXPECT_TRUE(click->IsPlaying()) << expected[i].first;
  }
  // By now all five settings are the opposite of what they were at the start, so a new popup that
  // showed the initial values would fail.
  Reopen();
  for (auto& [name, isOn] : switches()) EXPECT_EQ(Control<Toggle>(name)->Value(), isOn) << name;
}

TEST_F(SettingsTest, EachSliderChangesOnlyItsOwnSetting) {
  KovraAudio::AudioManager::Initialize();
  using Data = UserSettingsData;
  Control<Slider>("Effects")->SetValue(.25f);
  Control<Slider>("Sensitivity")->SetValue(.75f);
  Control<Slider>("Resolution")->SetValue(1);
  // Exact comparison works here because .25 and .75 have exact binary representations.
  EXPECT_EQ(Data::SfxVolume(), .25f);
  EXPECT_EQ(Data::ControlSensitivty(), .75f);
  // The music slider wasn't moved, so its setting must still agree with what it shows. This would
  // fail if the effects slider wrote to the wrong volume.
  EXPECT_EQ(Data::MusicVolume(), Control<Slider>("Music")->Value());
  Reopen();
  EXPECT_EQ(Control<Slider>("Effects")->Value(), .25f);
  EXPECT_EQ(Control<Slider>("Sensitivity")->Value(), .75f);
  // The resolution is checked only through the new popup, as it is stored as part of the quality
  // preset.
  EXPECT_EQ(Control<Slider>("Resolution")->Value(), 1);
}

TEST_F(SettingsTest, LanguageAndCountryAreChosenFromTheirLists) {
  SignIn();
  // Plays a second first, since the list has only just been opened, and then calls the entry's
  // handler directly. No pointer is involved, so the entry needn't be scrolled into view.
  const auto choose = [&](const char* id) {
    world::Play(1);
    popup->object->FindDescendant(id)->Get<KovraButton>()->onClick();
  };
  // Takes New Zealand as the sample and reads its caption at each call, because the text depends
  // on the language.
  const auto countryName = [&] { return popup->object->FindDescendant("NZ/Caption")->Get<TextLabel>()->Text(); };
  popup->ShowCountry();
  // Must be read before the language changes, to be compared with the German name later.
  const std::string englishName = countryName();
  world::Play(1);
  popup->ShowLanguage();
  EXPECT_TRUE(popup->object->FindDescendant("en")->FindDescendant("Mark")->IsActive());
  EXPECT_FALSE(popup->object->FindDescendant("de")->FindDescendant("Mark")->IsActive());
  choose("de");
  EXPECT_EQ(DCopy::Language(), DCopy::eLanguage::de);
  // The main panel returns by itself after the choice, but not necessarily at once.
  EXPECT_TRUE(world::Await([&] { return Shows("Main"); }));
  // The open popup has to be translated without being reopened. The three samples are the name of
  // the language, an entry of a selector and a label with an inserted value.
  EXPECT_THAT(Texts(popup->object),
      testing::IsSupersetOf(
          {std::string("Deutsch"), UICopy::Settings_Controls_Tap()->copy(), UICopy::Settings_Resolution()->Vars("100%")}));
  popup->ShowCountry();
  world::Play(1);
  EXPECT_NE(countryName(), englishName);
  EXPECT_TRUE(PointerDispatcher::CanTouch(*popup->object->FindDescendant(Storage::User().CountryCode())))
      << "the list isn't scrolled to the current country";
  choose("NZ");
  // Unlike the language, which is checked at once, the country may take a while to change, so the
  // test waits for it.
  EXPECT_TRUE(world::Await([] { return Storage::User().CountryCode() == "NZ"; }));
  EXPECT_TRUE(world::Await([&] { return Shows("Main"); }));
}

TEST_F(SettingsTest, NotificationsCanBeSwitchedUnlessTheDeviceBlocksThem) {
  const auto device = std::make_shared<RecordingCentre>();
  NotificationCentre::SetInstance(device);
  world::Make<::Main>();
  SignIn();
  const Ref<Toggle> toggle = Control<Toggle>("Notices");
  // Ends with off, so that switching on below, when the device refuses, is a real change.
  for (const bool isOn : {false, true, false}) {
    toggle->SetValue(isOn);
    // A hidden spinner means that the request is over. The second played afterwards gives the
    // switch time to jump back if it is going to.
    EXPECT_TRUE(world::Await([] { return !UI::Spinner::IsVisible(); }));
    world::Play(1);
    EXPECT_EQ(toggle->Value(), isOn);
    EXPECT_EQ(UserSettingsData::Notifications(), isOn);
    EXPECT_EQ(UserSettingsData::PushNotifications(), isOn);
  }
  // From here on the device refuses. The switch is moved to on, but has to return to off and the
  // player has to get a message.
  device->isAllowed = false;
  toggle->SetValue(true);
  world::Play(1);
  EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }))
      << "no message says why notifications stay off";
  EXPECT_FALSE(toggle->Value());
}

TEST_F(SettingsTest, NotificationsStayOffIfTheServerRefusesThem) {
  NotificationCentre::SetInstance(std::make_shared<RecordingCentre>());
  world::Make<::Main>();
  SignIn();
  const Ref<Toggle> toggle = Control<Toggle>("Notices");
  // Switched off while the server still answers, because the refusal is to meet the change from
  // off to on. Signing in needs the answering server too.
  toggle->SetValue(false);
  EXPECT_TRUE(world::Await([] { return !UI::Spinner::IsVisible(); }));
  const RefusingServer refusing;
  Storage::ServerSettings().SetServerURL(refusing.Address() + "/");
  toggle->SetValue(true);
  // The spinner is also hidden before the request starts, so the number of calls has to show that
  // the server was really asked.
  EXPECT_TRUE(world::Await([&] { return refusing.CallCount() > 0 && !UI::Spinner::IsVisible(); }));
  EXPECT_FALSE(toggle->Value());
  EXPECT_FALSE(UserSettingsData::PushNotifications()) << "they would be switched on again when the window gains the focus";
}

TEST_F(SettingsTest, NotificationsStayOffIfTheServerDoesNotKnowThatTheyAre) {
  NotificationCentre::SetInstance(std::make_shared<RecordingCentre>());
  world::Make<::Main>();
  SignIn();
  Control<Toggle>("Notices")->SetValue(false);
  EXPECT_TRUE(world::Await([] { return !UI::Spinner::IsVisible(); }));
  // Contradicts the choice that the player made above. That choice has to prevail over the
  // server's value.
  Storage::User().SettingsData().SetNotificationsFromServer(true);  // as if the change had been made without a connection
  world::Play(1);
  EXPECT_FALSE(UserSettingsData::PushNotifications());
}

TEST_F(SettingsTest, SocialNetworksAndNotificationsAreForAdults) {
  // Tests both sides of the limit: one year below it the parts are hidden, and exactly at it they
  // are shown.
  for (const int age : {UserData::ConsentingAge - 1, UserData::ConsentingAge}) {
    const bool isAdult = age == UserData::ConsentingAge;
    Storage::User().SetAge(age);
    // The test announces the changes itself. Facebook is checked after this announcement, Notices
    // only after the one about the settings.
    Storage::User().OnUserInfoChanged();
    EXPECT_EQ(Shows("Facebook"), isAdult);
    UserSettingsData::OnSettingsChanged();
    EXPECT_EQ(Shows("Notices"), isAdult);
  }
}

TEST_F(SettingsTest, AchievementsShowWhichAreUnlocked) {
  // Unlocked before the list opens, so the list has to show it from the start.
  DAchievements::Unlock(Data_Common::Achievements().shopNoBuy()->id);
  const auto list = UIPopupManager::Open(UIPopupType::Achievements);
  ASSERT_TRUE(list);
  std::vector<std::string> unlocked;
  // Any one row leads to the parent that holds them all. Each child of that parent needs a "Done"
  // and a "Name", since both are used unchecked.
  for (auto& row : list->object->FindDescendant("Row")->Parent()->Children())
    if (row->FindDescendant("Done")->IsActive()) unlocked.push_back(row->FindDescendant("Name")->Get<TextLabel>()->Text());
  // Requires exactly one entry, so an achievement that is wrongly shown as unlocked fails as well.
  // The name comes from the id with the prefix "Achievement_".
  EXPECT_THAT(unlocked, testing::ElementsAre(Data_UI::Copy().Item("Achievement_shopNoBuy")->NameSplit()));
}

TEST_F(SettingsTest, BackLeadsToTheMainPanelFirst) {
  // Takes the last text of a panel, so the panel must contain at least one. The checks compare
  // only its beginning with the first item of the sheet, because more may follow.
  const auto textOf = [&](const char* panel) { return Texts(popup->object->FindDescendant(panel)).back(); };
  popup->ShowCredits();
  world::Play(.5);
  EXPECT_THAT(textOf("Credits"), testing::StartsWith(Data_UI::CreditsCopy().Item(0)->copy()));
  // Has to lead back to the main panel only. If it closed the popup, ShowLegal() below would be
  // called on a popup that is gone.
  PressEscape();
  world::Play(.5);
  popup->ShowLegal();
  world::Play(.5);
  EXPECT_TRUE(Shows("Legal"));
  EXPECT_FALSE(Shows("Main"));
  EXPECT_THAT(textOf("Legal"), testing::StartsWith(Data_UI::LegalCopy().Item(0)->copy()));
  PressEscape();
  world::Play(.5);
  // The escape key has left the popup open; only the close button below makes the reference turn
  // false.
  EXPECT_TRUE(popup);
  EXPECT_TRUE(Shows("Main"));
  EXPECT_FALSE(Shows("Legal"));
  popup->object->FindDescendant("Close")->Get<KovraButton>()->Press();
  world::Play(1);
  EXPECT_FALSE(popup);
}

TEST_F(SettingsTest, LinksOpenTheirPages) {
  auto& pages = Data_Common::ExternalLinks();
  const std::pair<const char*, Row<DExternalLink>> links[] = {{"Privacy", pages.Legal_Privacy()}, {"Terms", pages.Legal_Terms()},
      {"Licence", pages.Legal_EULA()}, {"Help", pages.Settings_Support()}};
  for (auto& [name, page] : links) {
    // Changes the row in the sheet itself, not a copy. Each link gets a different address, such as
    // "page:of Terms", so the log line of an earlier link can't satisfy the check.
    page->android = std::string("page:of ") + name;  // an address that no browser opens
    popup->object->FindDescendant(name)->Get<KovraButton>()->Press();
    EXPECT_THAT(logged.lines.back(), testing::HasSubstr(page->URL()));
  }
}

// The button is for players whose game shows less than they own.
TEST_F(SettingsTest, SixTapsOnTheVersionRevealTheResyncButton) {
  SignIn();
  // Changes the gold in the game without telling the server, so that the resync has a difference
  // to remove.
  Storage::User().InventoryData().ParseItem(Data_Common::CurrencyRewards().Gold(), 5);
  const Ref<KovraButton> version = popup->object->FindDescendant("Numbers")->Get<KovraButton>();
  for (int tap = 1; tap <= 6; ++tap) {
    // Checked before each press, so the button must still be hidden after five presses and may
    // appear only with the sixth.
    EXPECT_FALSE(Shows("Resync"));
    version->Press();
  }
  ASSERT_TRUE(Shows("Resync"));
  popup->object->FindDescendant("Resync")->Get<KovraButton>()->Press();
  constexpr int goldOnServer = 100;  // what a new player owns
  // The game's own figure differs from 100, so this amount shows that the server's inventory has
  // been taken over.
  EXPECT_TRUE(world::Await([] { return Storage::User().Gold() == goldOnServer; }));
  EXPECT_TRUE(world::Await([] { return !UI::Spinner::IsVisible(); }));
}
