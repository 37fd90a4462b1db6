/*
 * Looks up the nearest container above a label once, at creation, and writes the text of an id
 * into that label whenever the language changes. While inactive, the component just marks itself
 * dirty, and the next enabling catches up.
 */
#include "framework/texts/Localize.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/interface/Label.h"
#include "framework/texts/LocalizationModule.h"

namespace Corvane::Core {

COMPONENT(LocalizationReferencePicker)
COMPONENT(Localize)

void LocalizationReferencePicker::Construct(LocalizationModule& module) { m_Localization = &module; }
LocalizationModule* LocalizationReferencePicker::localization() const { return m_Localization; }

void Localize::onCreated() {
  m_Text = get<engine::Label>();
  if (auto* container = object().above<ILocalizedContainer>()) m_Localization = container->localization();
  else
    engine::logWarning("#Localize# Component " + object().name() +
                       " is missing GUIWindow or LocalizationReferencePicker in parents.");
  if (m_Localization) m_Localization->LanguageChanged.add(this, [this] { isActive() ? translate() : SetDirty(); });
}

void Localize::onEnabled() {
  if (m_Dirty && m_Text) translate();
}

void Localize::translate() {
  if (m_Text && m_Localization) m_Text->setText(m_Localization->Localize(m_LocalizationId));
  // Cleared before the event, so that a listener which calls SetId() leaves the component dirty.
  m_Dirty = false;
  Localized();
}

}  // namespace Corvane::Core
