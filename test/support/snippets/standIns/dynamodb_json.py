"""The one function that snippets use of the package of the same name."""


class json_util:
    @staticmethod
    def loads(value):
        return {name: _plain(member) for name, member in value.items()}


def _plain(value):
    kind, content = next(iter(value.items()))
    if kind == "M":
        return json_util.loads(content)
    if kind == "L":
        return [_plain(member) for member in content]
    if kind == "NULL":
        return None
    if kind == "N":
        return int(content) if content.lstrip("-").isdigit() else float(content)
    if kind == "NS":
        return [_plain({"N": member}) for member in content]
    return str(content) if kind == "B" else content
