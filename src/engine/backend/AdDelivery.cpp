/*
 * Makes a random id on the first call and keeps returning it.
 */
#include "engine/backend/AdDelivery.h"

QUuid thisLaunch()
{
    static const QUuid id = QUuid::createUuid();
    return id;
}
