#include "screen/render/audioRow.h"

#include "base/client.h"
#include "base/row/rowReader.h"

const RowTable<AudioRow> AudioRow::kTable("setting/audio_cfg", "Content");

void AudioRow::Read(RowReader& in) {
  std::string Desc;  // for those who read the table
  std::vector<Name> Path;
  in.Key(id);
  FIELDS(in, id, Desc, Path, MusicType, SoundPriority);
  if (Path.size() == 2) {
    bank = Path[0];
    event = Path[1];
    in.CheckLater("Path", [event = event]() -> std::string {
      const std::string file = "sounds/" + event.Str();
      const bool isThere = host().files.Exists(file + ".ogg") || host().files.Exists(file + ".wav");
      return isThere ? "" : "no file " + file + ".ogg";
    });
  } else if (in.IsTableCheck()) {  // play has a text of its own for it
    in.Complain("Path", "expected a bank and an event");
  }
}
