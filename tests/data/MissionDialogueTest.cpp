/*
 * Walks the loaded dialogue sheets to check their texts, the links between lines and the sets that
 * missions draw from. NextLine follows a line's nextConvo, and the conversation tests use it to go
 * from line to line until it returns null. Failure messages carry the id of a row, so a wrong cell
 * can be found in the sheet.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <regex>
#include <set>
#include "game/data/sheets/missions/DossierCopy.h"
#include "game/data/sheets/missions/MissionDialogue.h"
#include "game/data/sheets/missions/MissionDialogueSets.h"

// ---- lines

TEST(MissionDialogue, EveryLineHasASpeechOrADossier) {
  // The whole text must match, with exactly one bar. Either side may be empty, so "|" passes, but
  // "Go" and "a|b|c" fail. The button may not contain markup or a placeholder.
  const std::regex speechAndButton(R"([^|]*\|[^|<{]*)");  // "speech|button"
  for (auto line : Data_Missions::MissionDialogue()) {
    EXPECT_TRUE(std::regex_match(line->en, speechAndButton)) << line->id << ": " << line->en;
    const bool isSilent = line->en == "|";
    // The comparison works both ways: a silent line needs a dossier, and a line with a dossier
    // must be silent.
    EXPECT_EQ(isSilent, !line->dossierId.empty()) << line->id << ": only a line that shows a dossier needs no text";
  }
}

TEST(MissionDialogue, DossiersAreComplete) {
  for (auto line : Data_Missions::MissionDialogue()) {
    if (line->dossierId.empty()) continue;
    // The texts of a dossier are separate rows, whose keys are the dossier's id followed by one of
    // these endings.
    for (std::string field : {"_Alias", "_Status", "_LastSeen", "_Record", "_Activity", "_KnownAssociates"})
      EXPECT_TRUE(Data_Missions::DossierCopy().ContainsKey(line->dossierId + field)) << line->dossierId << field;
  }
}

// ---- conversations: each line refers to the next one

static Row<DMissionDialogue> NextLine(const DMissionDialogue& line) {
  return line.nextConvo.empty() ? nullptr : Data_Missions::MissionDialogue().Item(line.nextConvo).Get();
}

TEST(MissionDialogue, LinesFormConversations) {
  std::vector<std::string> conversation;
  for (Row<DMissionDialogue> line = Data_Missions::MissionDialogue().Story_Cerberus5_Win_01(); line; line = NextLine(*line))
    conversation.push_back(line->id);
  EXPECT_THAT(conversation,
      testing::ElementsAre("Story_Cerberus5_Win_01", "Story_Cerberus5_Win_02", "Story_Cerberus5_Win_03", "Story_Cerberus5_Win_04"));
}

TEST(MissionDialogue, ConversationsEnd) {
  for (auto first : Data_Missions::MissionDialogue()) {
    // insert reports false for a line that was already visited, which stops the walk with line
    // still set. A conversation that ends leaves line null. Without this set, a circle of lines
    // would never finish. The message reads line->id only on failure, when line isn't null.
    std::set<Row<DMissionDialogue>> spoken;
    Row<DMissionDialogue> line = first;
    while (line && spoken.insert(line).second) line = NextLine(*line);
    EXPECT_FALSE(line) << first->id << ": the conversation returns to " << line->id;
  }
}

TEST(MissionDialogue, EveryLineBelongsToOneConversation) {
  std::set<Row<DMissionDialogue>> followers;
  for (auto line : Data_Missions::MissionDialogue()) {
    const Row<DMissionDialogue> next = NextLine(*line);
    if (!next) continue;
    // A second insertion of the same follower means that two lines lead to it, so two
    // conversations would merge.
    EXPECT_TRUE(followers.insert(next).second) << next->id << " follows two lines";
    EXPECT_EQ(next->state, line->state) << line->id;
  }
}

// ---- sets of lines, from which a mission chooses one

// Characters address strangers and friends differently.
TEST(MissionDialogue, CharactersHaveALineForEveryRelationship) {
  auto& sets = Data_Missions::MissionDialogueSets();
  for (auto set :
      {sets.Vorlan_Generic(), sets.Selvane_Generic(), sets.Wrenna_Generic(), sets.Bastro_Generic(), sets.Dravin_Generic()}) {
    for (auto& lines : {set->startDialogue, set->winDialogue}) {
      std::set<DMissionDialogue::eRelationship> relationships;
      for (auto line : lines) {
        relationships.insert(line->relationship);
        EXPECT_EQ(line->storyCharacter, set->storyCharacter) << line->id;
      }
      // The set keeps different values only, so three lines for friends would count as one
      // relationship.
      EXPECT_EQ(relationships.size(), 3u) << set->id;
    }
  }
}

TEST(MissionDialogue, SetsKeepRepeatedLines) {
  const auto& lines = Data_Missions::MissionDialogueSets().Vorlan_Generic()->startDialogue;
  // The set drops repeated rows. It is smaller than the list only if loading kept the duplicates,
  // which raise a line's chance of being drawn.
  const std::set<Row<DMissionDialogue>> differentLines(lines.begin(), lines.end());
  EXPECT_LT(differentLines.size(), lines.size()) << "a line that is listed twice should be spoken more often";
}
