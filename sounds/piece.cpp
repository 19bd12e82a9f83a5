#include "piece.h"

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <memory>
#include <sstream>

#include <fluidsynth.h>

#include "base/row/rowReader.h"
#include "core/error.h"
#include "hearing.h"

namespace {

constexpr int kOctave = 12;  // semitones; all keys are those of MIDI, so that c4 is 60

std::vector<std::string> Words(const std::string& text) {
  std::istringstream in(text);
  std::vector<std::string> words;
  for (std::string word; in >> word;) {
    if (word != "|") words.push_back(word);
  }
  return words;
}

// Takes a letter with its sign off the front: semitones over c.
int TakeTone(std::string& word) {
  constexpr int kTones[] = {9, 11, 0, 2, 4, 5, 7};  // from a on
  const int letter = word.empty() ? 0 : std::tolower(word[0]);
  if (letter < 'a' || letter > 'g') Fail("no note: " + word);
  const char sign = word.size() > 1 ? word[1] : ' ';
  const int shift = sign == '#' ? 1 : sign == 'b' ? -1 : 0;
  word.erase(0, shift == 0 ? 1 : 2);
  return kTones[letter - 'a'] + shift;
}

std::vector<int> ReadChord(std::string word) {
  static const std::vector<std::pair<std::string, std::vector<int>>> kKinds{
      {"", {0, 4, 7}},       {"m", {0, 3, 7}},    {"7", {0, 4, 7, 10}}, {"m7", {0, 3, 7, 10}},
      {"M7", {0, 4, 7, 11}}, {"sus2", {0, 2, 7}}, {"sus4", {0, 5, 7}},  {"add9", {0, 4, 7, 14}}};
  const std::string whole = word;
  const int root = TakeTone(word);
  const auto kind =
      std::ranges::find_if(kKinds, [&](const auto& known) { return known.first == word; });
  if (kind == kKinds.end()) Fail("no chord: " + whole);
  std::vector<int> chord = kind->second;
  for (int& tone : chord) tone += root;
  return chord;
}

std::vector<int> KeysOf(std::string word, const std::vector<int>& chord, int octave) {
  const int base = (octave + 1) * kOctave, size = static_cast<int>(chord.size());
  std::vector<int> keys;
  if (word == "*") {
    for (const int tone : chord) keys.push_back(base + tone % kOctave);
  } else if (std::isdigit(word[0])) {
    std::ranges::replace(word, '+', ' ');
    for (const std::string& step : Words(word)) {
      const int place = std::atoi(step.c_str()) - 1;
      keys.push_back(base + chord[place % size] + place / size * kOctave);
    }
  } else {
    const int tone = TakeTone(word);
    keys.push_back((std::atoi(word.c_str()) + 1) * kOctave + tone);
  }
  return keys;
}

struct Note {
  double atMs, lastsMs;
  int key, strength;
};

std::vector<Note> NotesOf(const Part& part, const Piece& piece, Dice& dice) {
  const std::vector<std::string> chords = Words(piece.Chords);
  std::vector<std::string> words;
  for (const std::string& line : part.Play)
    std::ranges::copy(Words(line), std::back_inserter(words));
  const int first = (part.Bars.first - 1) * part.Steps;
  const int end = std::min(static_cast<int>(chords.size()), part.Bars.second) * part.Steps;
  const auto wordAt = [&](int step) { return words[(step - first) % words.size()]; };
  const double stepMs = 60000 / piece.Tempo * piece.Beats / part.Steps;

  std::vector<Note> notes;
  for (int step = first; step < end; ++step) {
    std::string word = wordAt(step);
    if (word == "." || word == "-") continue;
    int length = 1;
    while (step + length < end && wordAt(step + length) == "-") ++length;
    double strength = 80 + 6 * dice.Next();  // nobody strikes twice alike
    if (word.ends_with('!')) strength *= 1.5, word.pop_back();
    if (word.ends_with('?')) strength *= 0.6, word.pop_back();
    const double atMs = step * stepMs + 4 + 4 * dice.Next();
    const std::vector<int> keys =
        word == "x" ? std::vector{part.Key}
                    : KeysOf(word, ReadChord(chords[step / part.Steps]), part.Octave);
    for (const int key : keys) {
      notes.push_back({atMs, length * stepMs - 3, key, std::min(static_cast<int>(strength), 127)});
    }
  }
  return notes;
}

// One instrument.
class Synth {
 public:
  Synth(const std::string& soundFont, const Part& part)
      : m_Settings(new_fluid_settings(), &delete_fluid_settings),
        m_Synth(nullptr, &delete_fluid_synth),
        m_Channel(part.Program == Part::kDrums ? 9 : 0) {
    fluid_settings_setnum(m_Settings.get(), "synth.sample-rate", kRate);
    fluid_settings_setint(m_Settings.get(), "synth.reverb.active", 0);
    fluid_settings_setint(m_Settings.get(), "synth.chorus.active", 0);
    fluid_settings_setint(m_Settings.get(), "synth.dynamic-sample-loading", 1);
    m_Synth.reset(new_fluid_synth(m_Settings.get()));
    if (fluid_synth_sfload(m_Synth.get(), soundFont.c_str(), 1) < 0) {
      Fail("no sound font " + soundFont);
    }
    if (m_Channel == 0) fluid_synth_program_change(m_Synth.get(), 0, part.Program);
    constexpr int kPan = 10;
    fluid_synth_cc(m_Synth.get(), m_Channel, kPan,
                   std::clamp(static_cast<int>(64 + part.Side * 63), 0, 127));
  }

  void Strike(const Note& note) {
    fluid_synth_noteon(m_Synth.get(), m_Channel, note.key, note.strength);
  }
  void Release(const Note& note) { fluid_synth_noteoff(m_Synth.get(), m_Channel, note.key); }
  void Play(Sound& out, int from, int to) {
    if (from < to) {
      fluid_synth_write_float(m_Synth.get(), to - from, out[0].data(), from, 1, out[1].data(), from,
                              1);
    }
  }

 private:
  std::unique_ptr<fluid_settings_t, void (*)(fluid_settings_t*)> m_Settings;
  std::unique_ptr<fluid_synth_t, void (*)(fluid_synth_t*)> m_Synth;
  int m_Channel;
};

// Plays the loop twice, so that its beginning has what still sounds at its end.
void PlayNotes(const std::vector<Note>& notes, Synth synth, Sound& out) {
  struct Event {
    int at;
    bool isStrike;  // a key is released before it is struck again
    const Note* note;
  };
  const int length = static_cast<int>(out[0].size());
  std::vector<Event> events;
  for (const Note& note : notes) {
    events.push_back({Frames(note.atMs), true, &note});
    events.push_back({std::min(Frames(note.atMs + note.lastsMs), length), false, &note});
  }
  std::ranges::stable_sort(events, {},
                           [](const Event& event) { return std::pair(event.at, event.isStrike); });
  for (int round = 0; round < 2; ++round) {
    int now = 0;
    for (const Event& event : events) {
      synth.Play(out, now, event.at);
      now = event.at;
      event.isStrike ? synth.Strike(*event.note) : synth.Release(*event.note);
    }
    synth.Play(out, now, length);
  }
}

}  // namespace

void Part::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Program, Play);
  FIELDS(in, Key, Steps, Octave, Level, Side, Bars);
}

void Piece::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Chords, Parts);
  FIELDS(in, Tempo, Beats);
}

Sound Piece::Play(const std::string& soundFont, Dice& dice) const {
  const double ms = 60000 / Tempo * Beats * static_cast<double>(Words(Chords).size());
  constexpr int kBlock = 64;  // the synthesiser plays whole ones, so both rounds have to begin one
  const int length = Frames(ms) / kBlock * kBlock;
  Sound sound(2, Samples(length));
  for (const Part& part : Parts) {
    Sound alone(2, Samples(length));
    PlayNotes(NotesOf(part, *this, dice), Synth(soundFont, part), alone);
    // Each is levelled by itself, so that nobody has to listen for who drowns whom.
    const auto gain = static_cast<float>(Gain(part.Level - Loudness(alone, true)));
    for (int side = 0; side < 2; ++side) {
      for (int i = 0; i < length; ++i) sound[side][i] += gain * alone[side][i];
    }
  }
  return sound;
}
