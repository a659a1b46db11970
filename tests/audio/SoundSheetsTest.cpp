#include <gtest/gtest.h>
#include <map>
#include <string>
#include <vector>
#include "game/data/sheets/audio/environment.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"

// Two sounds with the same event are usually a mistake in the sheet. The only exceptions: buttons that sound alike.
TEST(SoundSheets, OnlyButtonsOfTheSameKindShareAnEvent) {
  using SoundsByEvent = std::map<std::string, std::vector<std::string>>;
  SoundsByEvent sounds;
  for (auto sound : Data_Audio::sounds()) sounds[sound->eventName].push_back(sound->id);
  std::erase_if(sounds, [](auto& event) { return event.second.size() == 1; });
  EXPECT_EQ(sounds,
      (SoundsByEvent{{"custom/select", {"UI Garage Select Node", "UI Garage Filter Click"}},
          {"garage/gold", {"UI Goals Claim", "UI Garage Gold Click"}}}));
}

// AudioManager::SetRaceMusicParameter controls only MusicCity and the tutorial's music, so environments must not play others.
TEST(SoundSheets, EnvironmentsBeginWithTheMusicOfTheCity) {
  for (auto environment : Data_Audio::environment()) EXPECT_EQ(environment->music.at(0), Data_Audio::music().MusicCity());
}
