# Deals sources out to groups that are compiled as one: reads them, and prints "GROUP SOURCE" for each. A group has at
# most SIZE sources, and no two that define the same name for themselves.

FNR == 1 { source[++sources] = FILENAME }

# What begins a line is defined for the whole file.
/^[A-Za-z]/ && !/^(namespace|template|Q_|public|private|protected)/ {
  line = $0
  sub(/ final .*| final$| : .*/, "", line)
  sub(/ =.*|[({;[].*/, "", line)
  count = split(line, words, " ")
  name = words[count]
  gsub(/[*&]/, "", name)
  if (count > 1 && name !~ /::/)
    names[sources] = names[sources] " " name
}

function fits(group, own, count, i) {
  if (members[group] == SIZE)
    return 0
  for (i = 1; i <= count; ++i)
    if ((group, own[i]) in taken)
      return 0
  return 1
}

END {
  for (s = 1; s <= sources; ++s) {
    count = split(names[s], own, " ")
    for (group = 1; !fits(group, own, count); ++group) { }
    ++members[group]
    for (i = 1; i <= count; ++i)
      taken[group, own[i]]
    print group, source[s]
  }
}
