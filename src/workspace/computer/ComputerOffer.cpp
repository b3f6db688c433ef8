#include "workspace/computer/ComputerOffer.h"

#include "workspace/core/Core.h"

ComputerOffer::ComputerOffer(Core &core) : m_core(core) {}

QUuid ComputerOffer::computerUseContext() const
{
    return m_core.computerUseContext();
}

void ComputerOffer::enableComputerUse(const QUuid &context)
{
    if (!context.isNull() && context == computerUseContext())
        m_core.computer.enable();
}
