/*
 * Reads one prize tier from the server's data: the score it requires and, for each rarity, the
 * card counts of its case.
 */
#include "game/meta/events/ChainEventPrizeData.h"

using engine::Value;

ChainEventPrizeData::ChainEventPrizeData(const Value& data)
    : required(data["scoreRequired"].AsFloat()), total(data["total"].AsFloat()), caseInfo(engine::MakeShared<DCase>()) {
  const Value& cards = data["cards"];
  // Writes through references into the new case. The percentage stays 0 here, since it depends on
  // the last tier, which a single prize doesn't know.
  const auto parse = [&](const char* rarity, int& max, int& unique) {
    max = cards[rarity]["max"].AsInt();
    unique = cards[rarity]["unique"].AsInt();
  };
  parse("common", caseInfo->maxCommon, caseInfo->uniqueCommon);
  parse("uncommon", caseInfo->maxUncommon, caseInfo->uniqueUncommon);
  parse("rare", caseInfo->maxRare, caseInfo->uniqueRare);
  parse("epic", caseInfo->maxEpic, caseInfo->uniqueEpic);
  parse("legendary", caseInfo->maxLegendary, caseInfo->uniqueLegendary);
}
