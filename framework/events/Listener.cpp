/*
 * Defines the destructor of Listener, which ends its subscriptions by destroying `disposables`.
 */
#include "framework/events/Listener.h"

Corvane::Core::Listener::~Listener() = default;
