#include "game/shop/popups/PopUpRecords.h"

#include "framework/content/config/JsonRecord.h"

namespace QV::Meta {

template <class Each> void fields(OfferPopuperConfigHelper& r, Each each) {
  each("b", r.battle);
  each("p", r.pack);
}
JSON_RECORD(PopUpData)
JSON_RECORD(std::vector<OfferPopuperConfigHelper>)

}  // namespace QV::Meta
