/** Why the other side's certificate was refused, as Node and OpenSSL put it. */
export const CERTIFICATE_REFUSED =
  /CERT_|certificate|self[- ]signed|UNABLE_TO_VERIFY_LEAF_SIGNATURE|DEPTH_ZERO|Hostname\/IP does not match/i;

/** Any reason why no trusted connection could be made. */
export const TLS_FAILED = new RegExp(`${CERTIFICATE_REFUSED.source}|ERR_TLS|TLS handshake|SSL`, 'i');
