# The game server: a library that all programs link, since the game can start it in its own process, and a program of its own. The
# data sheets that it reads are included as text.
set(server_sheets
  cars/Settings cars/car cars/decal cars/front cars/hood cars/paint cars/rear cars/rim cars/side cars/wing
  common/CashPacks common/FreeGiftsOrder common/Generic common/GoldPacks common/IAP common/InstantCases common/Levels
  common/MissionCaseOrder common/OfferPacks common/Settings common/SlotCaseOrder common/SlotCases common/StoreCases
  common/UpgradeCardsPurchaseCosts common/UserReturnedRewards
  events/ChainEvents events/Community events/LadderEventRaces events/LadderEvents
  gameplay/ChallengeRewards gameplay/ChallengeTiers gameplay/Challenges gameplay/OpponentCharacter gameplay/Settings
  gameplay/StatsTracking gameplay/Versus gameplay/VersusBonuses gameplay/VersusLeagues
  missions/AdaptiveMissionRewards missions/BossMissions missions/FillerMissions missions/MissionArcs missions/RandomMissions
  missions/Settings missions/StoryMissions missions/TutorialMissions
  series/Series series/SeriesRaces series/SeriesRounds
  ui/Character ui/Countries
  upgrades/PIWeights upgrades/RepairCosts upgrades/RepairTimes upgrades/Settings upgrades/UpgradeCardDropRates upgrades/UpgradeCards upgrades/UpgradeCosts upgrades/UpgradeData)
list(TRANSFORM server_sheets PREPEND src/game/data/sheets/ OUTPUT_VARIABLE server_sheet_files)
list(TRANSFORM server_sheet_files APPEND .tsv)
set(server_sheet_source ${CMAKE_BINARY_DIR}/generated/server/SheetTexts.cpp)
add_custom_command(OUTPUT ${server_sheet_source} DEPENDS ${server_sheet_files} cmake/embed.cmake COMMENT "Embedding the data sheets of the server"
  COMMAND ${CMAKE_COMMAND} "-Dnames=${server_sheets}" -Dfolder=${CMAKE_SOURCE_DIR}/src/game/data/sheets -Dto=${server_sheet_source}
          -P ${CMAKE_SOURCE_DIR}/cmake/embed.cmake VERBATIM)

file(GLOB_RECURSE server_sources CONFIGURE_DEPENDS server/*.cpp)
list(FILTER server_sources EXCLUDE REGEX "/server/main.cpp$")
use_unity_build(server_sources)
add_library(server OBJECT ${server_sources} ${server_sheet_source})
target_link_libraries(server PUBLIC PkgConfig::libraries Threads::Threads)
target_precompile_headers(server REUSE_FROM engine)

add_executable(vexa-road-server server/main.cpp src/game/profile/server/WireFormat.cpp src/game/profile/Encrypter.cpp
  src/game/data/EconomyText.cpp src/game/data/SheetText.cpp)
target_precompile_headers(vexa-road-server REUSE_FROM engine)
# Linked as an archive, from which the linker takes only what the server uses: so it needs no libraries for windows, sound or physics.
add_library(engine-archive STATIC $<TARGET_OBJECTS:engine>)
target_link_libraries(vexa-road-server server engine-archive PkgConfig::libraries)
target_link_options(vexa-road-server PRIVATE -fuse-ld=bfd -Wl,--as-needed)  # mold would take more
