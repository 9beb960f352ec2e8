/** Stands in every program of a transaction, whose actions its owner will change. */
export const validationCode = `function stableStringify(value) {
  if (Array.isArray(value)) {
    return "[" + value.map(stableStringify).join(",") + "]";
  }
  if (value !== null && typeof value === "object") {
    const members = Object.keys(value).sort();
    return "{" + members.map((name) => JSON.stringify(name) + ":" + stableStringify(value[name])).join(",") + "}";
  }
  return JSON.stringify(value);
}

function validateTransaction(actions) {
  if (!Array.isArray(actions) || actions.length < 1 || actions.length > 100) {
    const received = Array.isArray(actions) ? actions.length : "a non-array value";
    throw new Error("A DynamoDB transaction requires 1–100 actions; received " + received + ".");
  }
  const positions = new Map();
  actions.forEach((action, index) => {
    const position = index + 1;
    const names = action !== null && typeof action === "object" ? Object.keys(action) : [];
    if (names.length !== 1 || !supportedActions.includes(names[0])) {
      throw new Error(
        "Action " + position + " must contain exactly one " + supportedActions.join(", ") + " operation."
      );
    }
    const operation = action[names[0]];
    const item = operation && (names[0] === "Put" ? operation.Item : operation.Key);
    if (!item || typeof item !== "object") {
      throw new Error("Action " + position + " is missing its item key.");
    }
    const identity = stableStringify([operation.TableName, ...keyNames.map((name) => item[name])]);
    if (positions.has(identity)) {
      throw new Error(
        "Action " + position + " targets the same item as action " + positions.get(identity) + "."
      );
    }
    positions.set(identity, position);
  });
}`;
