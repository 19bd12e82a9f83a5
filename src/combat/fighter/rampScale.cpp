#include "combat/fighter/rampScale.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "combat/fighter/fighter.h"

void RampScale::StarChangeRampScale(double Scale, std::optional<double> ScaleSpeed) {
  if (!m_Owner.GetEntity()) return;
  m_RampChangeScale = Scale;
  if (ScaleSpeed && Scale != m_RampScale) m_RampScaleSpeed = std::abs(*ScaleSpeed);
}

void RampScale::OnRampChangeScaleUpdate() {
  if (m_RampScale == m_RampChangeScale) return;
  const double step = m_RampScaleSpeed * Const::FPS_TIME;
  m_RampScale = std::clamp(m_RampChangeScale, m_RampScale - step, m_RampScale + step);

  const double scale = m_Owner.body.GetPrimevalScale() * m_RampScale;
  m_Owner.body.SetScale(scale);
  m_Owner.progress.m_OrgScale = scale;
}
