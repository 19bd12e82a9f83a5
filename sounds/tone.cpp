#include "tone.h"

#include <optional>

#include "base/row/rowReader.h"
#include "filter.h"

constexpr auto WordsOf(Tone::Form) {
  return std::array{"sine", "triangle", "saw", "square", "noise", "string", "metal"};
}

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

double Wrapped(double phase) { return phase - std::floor(phase); }

// Takes the edge off the jump of a saw or a square, which would ring at false pitches.
double Soften(double phase, double step) {
  if (phase < step) return phase / step * (2 - phase / step) - 1;
  if (phase > 1 - step) return std::pow((phase - 1) / step + 1, 2);
  return 0;
}

double ValueAt(Tone::Form form, double phase, double step) {
  switch (form) {
    case Tone::Form::Triangle: return 4 * std::abs(phase - 0.5) - 1;
    case Tone::Form::Saw: return 2 * phase - 1 - Soften(phase, step);
    case Tone::Form::Square:
      return (phase < 0.5 ? 1 : -1) + Soften(phase, step) - Soften(Wrapped(phase + 0.5), step);
    default: return std::sin(kTurn * phase);
  }
}

// One that is plucked: noise that runs round and loses its edges.
class PluckedString {
 public:
  PluckedString(double hz, double fallMs, Dice& dice)
      : m_Line(std::max(2, static_cast<int>(kRate / hz + 0.4))) {
    double last = 0;
    for (double& value : m_Line) value = last = 0.5 * last + 0.5 * dice.Next();
    m_Loss = std::pow(0.001, static_cast<double>(m_Line.size()) / (fallMs / 1000 * kRate));
    // The mean of two neighbours comes half a sample early. An all-pass waits for the rest.
    const double rest = kRate / hz + 0.5 - static_cast<double>(m_Line.size());
    m_Wait = (1 - rest) / (1 + rest);
  }

  double Next() {
    const double here = m_Line[m_At];
    const double mean = m_Loss * 0.5 * (here + m_Line[(m_At + 1) % m_Line.size()]);
    m_LastOut = m_Wait * (mean - m_LastOut) + m_LastMean;
    m_LastMean = mean;
    m_Line[m_At] = m_LastOut;
    m_At = (m_At + 1) % m_Line.size();
    return here;
  }

 private:
  std::vector<double> m_Line;
  std::size_t m_At = 0;
  double m_Loss = 1, m_Wait = 0, m_LastMean = 0, m_LastOut = 0;
};

// What sounds together in a bar that is struck.
struct Partial {
  double ratio, size, lasting;
};
constexpr std::array<Partial, 7> kMetal{{{1, 1, 1},
                                         {1.52, 0.5, 0.8},
                                         {2.76, 0.6, 0.6},
                                         {3.94, 0.35, 0.45},
                                         {5.40, 0.4, 0.35},
                                         {8.93, 0.25, 0.2},
                                         {11.3, 0.15, 0.12}}};

// The wave of a tone before anything is taken from it.
class Source {
 public:
  Source(const Tone& tone, Dice& dice) : m_Tone(tone), m_Dice(dice), m_Voices(tone.Voices) {
    if (tone.Wave == Tone::Form::String) m_String.emplace(tone.Pitch.from, tone.Fall, dice);
    if (tone.Voices == 1) return;
    constexpr double kApart = 0.25;  // semitones from the lowest to the highest
    for (int i = 0; i < tone.Voices; ++i) {
      m_Voices[i] = {0.5 + 0.5 * dice.Next(),
                     std::exp2((i / (tone.Voices - 1.0) - 0.5) * kApart / 12)};
    }
  }

  double Next(double hz, double ms, double strength) {
    switch (m_Tone.Wave) {
      case Tone::Form::Noise: return m_Dice.Next();
      case Tone::Form::String: return m_String->Next();
      case Tone::Form::Metal: return NextOfMetal(hz, ms);
      default: return NextOfVoices(hz, strength);
    }
  }

 private:
  struct Voice {
    double phase = 0, detune = 1;
  };

  double NextOfMetal(double hz, double ms) {
    double value = 0;
    for (std::size_t i = 0; i < kMetal.size(); ++i) {
      const auto [ratio, size, lasting] = kMetal[i];
      if (hz * ratio > 0.45 * kRate) break;
      m_Partials[i] = Wrapped(m_Partials[i] + hz * ratio / kRate);
      const double fallen = 60 * ms / m_Tone.Fall * (1 / lasting - 1);  // before the tone itself
      value += size * Gain(-fallen) * std::sin(kTurn * m_Partials[i]);
    }
    return value;
  }

  double NextOfVoices(double hz, double strength) {
    m_Second = Wrapped(m_Second + hz * m_Tone.Ratio / kRate);
    const double bent = m_Tone.Depth * strength * std::sin(kTurn * m_Second) / kTurn;
    double value = 0;
    for (Voice& voice : m_Voices) {
      const double step = hz * voice.detune / kRate;
      voice.phase = Wrapped(voice.phase + step);
      value += ValueAt(m_Tone.Wave, Wrapped(voice.phase + bent), step);
    }
    return value;
  }

  const Tone& m_Tone;
  Dice& m_Dice;
  std::vector<Voice> m_Voices;
  std::array<double, kMetal.size()> m_Partials{};
  std::optional<PluckedString> m_String;
  double m_Second = 0;
};

}  // namespace

void Glide::Read(RowReader& in) {
  if (in.Here().IsNumber()) {
    from = to = in.Here().Number();
    return;
  }
  std::pair<double, double> ends;
  in.Convert(in.Here(), ends);
  std::tie(from, to) = ends;
}

double Glide::At(double share) const {
  return from == to ? from : from * std::pow(to / from, std::clamp(share, 0.0, 1.0));
}

void Tone::Read(RowReader& in) {
  FIELDS(in, Wave, Pitch, Bend, At, Rise, Hold, Fall, Level, Voices, Ratio, Depth, Waver, Flutter,
         Low, High, Band, Sharp, Drive);
}

void Tone::Transpose(double by) {
  for (Glide* const glide : {&Pitch, &Low, &High, &Band}) glide->from *= by, glide->to *= by;
}

// A rounded rise, then an even fall in dB. A string falls by itself.
double Tone::Strength(double ms) const {
  if (ms < Rise) return 0.5 - 0.5 * std::cos(std::numbers::pi * ms / Rise);
  const double falling = ms - Rise - Hold;
  return falling > 0 && Wave != Form::String ? Gain(-60 * falling / Fall) : 1;
}

double Tone::PitchAt(double ms) const {
  const double hz = Pitch.At(ms / (Bend > 0 ? Bend : Rise + Hold + Fall));
  const double grown = std::min(1.0, ms / 400);  // nothing wavers from the start
  return hz * std::exp2(grown * Waver[1] / 12 * std::sin(kTurn * Waver[0] * ms / 1000));
}

void Tone::Play(Samples& out, Dice& dice) const {
  const int begin = Frames(At), count = Frames(Rise + Hold + Fall);
  const double gain = Gain(Level) / std::sqrt(Voices);
  constexpr double kEndMs = 3;  // in which it reaches nothing
  Source source(*this, dice);
  Filter low, high, band;
  for (int i = 0; i < count; ++i) {
    const double ms = i * 1000.0 / kRate, share = static_cast<double>(i) / count;
    const double strength = Strength(ms) * std::min(1.0, (count - i) / (kEndMs / 1000 * kRate));
    double value = source.Next(PitchAt(ms), ms, strength);

    if (i % 16 == 0) {
      if (Band) band.Tune(Band.At(share), Sharp);
      if (Low) low.Tune(Low.At(share), Sharp);
      if (High) high.Tune(High.At(share), Sharp);
    }
    if (Band) band.Feed(value), value = band.Band();
    if (Low) low.Feed(value), value = low.Low();
    if (High) high.Feed(value), value = high.High();
    value *= 1 - Flutter[1] * (0.5 - 0.5 * std::cos(kTurn * Flutter[0] * ms / 1000));

    value *= strength;
    if (Drive > 0) value = std::tanh(value * Gain(Drive)) / std::tanh(Gain(Drive));
    out[begin + i] += static_cast<float>(gain * value);
  }
}
