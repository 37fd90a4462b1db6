/*
 * Makes a controller from the template named after its class, given as a runtime type.
 */
#include "framework/kit/tools/ControllerPool.h"

#include "engine/core/ClassName.h"

namespace Tarnwick::Inject::ViewController {

COMPONENT(View)
COMPONENT(Controller<>)

Controller<>* Controller<>::TransientFactory::Create(const std::type_info& type,
                                                     const std::vector<engine::Referable*>& args) {
  engine::Container own(m_Container);
  // The arguments are bound in a local container, so that they don't stay in the factory's own for
  // later calls.
  for (engine::Referable* argument : args) own.bind(*argument);
  engine::Container* container = args.empty() ? m_Container.get() : &own;
  engine::Object* object = engine::Template::create(engine::shortName(engine::className(type)), nullptr, container);
  return object ? object->below<Controller<>>() : nullptr;
}

}  // namespace Tarnwick::Inject::ViewController
