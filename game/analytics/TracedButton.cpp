// Reports each press of the button on the same object. To add it, write in a .template file:
// `+ TracedButton eventName=news_opened otherParameters=[{fieldName=place data=home}]`
#include "engine/core/ComponentClass.h"
#include "engine/interface/Button.h"
#include "framework/events/EventAggregator.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "tools/names/Enum.h"

namespace QV::Analytics {

// The order of the names here and in TracedParameters matters: OnClick uses each value as an index
// into its own table, so a new name needs an entry at the same place there.
ENUM(TracedSites, uint8_t, All, AttributionEvents, GameEvents)
ENUM(TracedParameters, uint8_t, None, PlayerId, All)

struct CustomData {
  // One additional parameter of the event. The value is sent as text, even if it looks like a
  // number.
  std::string fieldName, data;
  FIELDS(fieldName, data)
};

class TracedButton : public engine::Component {
 public:
  NEEDS(m_EventAggregator)
  void onStarted() override {
    // On an object without a Button nothing is connected, and the component stays idle.
    if (auto* button = object().get<engine::Button>()) button->clicked.add(this, [this] { OnClick(); });
  }
  FIELDS(m_EventName, m_Sites, m_DefaultParameters, m_OtherParameters)

 private:
  void OnClick() {
    using namespace Events;
    // These translate the names a template can use into the values of the event system.
    // GameEvents, the third name, picks the third entry.
    constexpr AnalyticSites SITES[] = {AnalyticSites::All, AnalyticSites::AttributionEvents, AnalyticSites::GameEvents};
    constexpr DefaultParameters DEFAULTS[] = {DefaultParameters::None, DefaultParameters::PlayerId,
                                              DefaultParameters::All};
    AnalyticsParameters others;
    // Built anew for each press, because the list is moved into the event and m_OtherParameters
    // must stay whole for the next press.
    for (const CustomData& other : m_OtherParameters) others.emplace_back(other.fieldName, other.data);
    if (m_EventAggregator)
      m_EventAggregator->Publish(AnalyticsEvent{m_EventName, std::move(others), SITES[size_t(m_Sites)],
                                                DEFAULTS[size_t(m_DefaultParameters)]});
  }

  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;
  std::string m_EventName;
  // This and the next field hold what applies when the template doesn't set them.
  TracedSites m_Sites = TracedSites::GameEvents;
  TracedParameters m_DefaultParameters = TracedParameters::All;
  std::vector<CustomData> m_OtherParameters;
};
COMPONENT(TracedButton)

}  // namespace QV::Analytics
