// The portraits of the speakers in conversations.
#include <set>
#include "engine/core/Assets.h"
#include "engine/core/Value.h"
#include "game/data/missions/DMissionDialogue.h"
#include "game/data/sheets/missions/MissionDialogue.h"
#include "game/data/sheets/ui/CarChallengeConvoPopup.h"
#include "game/data/sheets/ui/SeriesDialogue.h"
#include "tests/ui/dialogue/Conversation.h"

using namespace engine;
using namespace UI::Popups;

TEST(Moods, SuitTheLine) {
  using enum DStoryCharacter::eMood;
  // Pairs a line of dialogue with the mood that its speaker has to show.
  struct Case {
    const char* line;
    DStoryCharacter::eMood mood;
  };
  const Case cases[] = {
      {"Tutorial_SpecialOps_Start_01", Asking},
      {"Tutorial_SpecialOps_Start_02", Calm},
      {"Tutorial_SpecialOps_Win", Glad},
      {"Tutorial_SpecialOps_Lose", Sorry},
      {"Tutorial_BrakmorTakedown_Win_03", Calm},
      {"Story_Duradizeva_Start_03", Sly},
      {"Story_Duradizeva7_Start", Grave},
  };
  // The id is streamed because EXPECT_EQ lets the loop run on, so each wrong mood is reported with
  // its line.
  for (const auto& [line, mood] : cases)
    EXPECT_EQ(ConversationLine(Data_Missions::MissionDialogue().Item(line)).Mood(), mood) << line;
}

static bool LineExists(const std::string& id) {
  // The sheets are asked in turn until one has the id. A further sheet with moods has to be added
  // here, or the test below reports its lines as unknown.
  return Data_Missions::MissionDialogue().Item(id) || Data_UI::SeriesDialogue().Item(id) || DConvoData::FindConversation(id) ||
      Data_UI::CarChallengeConvoPopup().Item(id);
}

TEST(Moods, BelongToExistingLines) {
  const Value moods = ReadJson(ReadAsset("moods.json"));
  // The check goes from the moods to the lines, so a renamed or deleted line fails, while a line
  // without a mood passes.
  for (auto& [mood, ids] : moods.AsMap())
    for (const Value& id : ids.AsList())
      EXPECT_TRUE(LineExists(id.AsText())) << "moods.json contains the unknown line " << id.AsText();
}

TEST_F(Conversation, SpeakersMoveTheirMouthAndThenOnlyBlink) {
  const auto popup = ConversationPopup::ShowConversationPopup(Rows().Tutorial_Dossier_Intro());
  const Ref<RawImage> portrait = popup->object->FindDescendant("Portrait")->Get<RawImage>();
  const auto countPictures = [&](double seconds) {  // counts the different pictures that the portrait shows within this time
    // Pictures are told apart by the address of their texture.
    std::set<const Texture*> pictures;
    for (double time = 0; time < seconds; time += world::frameTime) {
      world::Frames();
      pictures.insert(portrait->GetTexture().Get());
    }
    return pictures.size();
  };
  // Each count plays the time that it watches, so the order matters: .2 s of opening, 3 s of
  // talking, 2 s skipped, 6 s of silence.
  EXPECT_EQ(countPictures(.2), 1) << "the mouth moves while the panel opens";
  EXPECT_GE(countPictures(3), 2) << "the mouth doesn't move";
  world::Play(2);  // until the text is over
  // Two pictures are allowed, since the eyes still blink.
  EXPECT_LE(countPictures(6), 2) << "the mouth still moves";
}
